#UGC:2 LINESTYLE 887 360 0 0 0 0 0 0 \
#- VERS 0 0                                                          \
#- HOST                                                              \
#- LINK                                                              \
#- DBID                                                              \
#- REVS 0,                                                           \
#- RELL 0,                                                           \
#- UOBJ_ID 0 0 0                                                     \
#-END_OF_UGC_HEADER
#Kov/Lumidex data file, written by the documentation system Lumidex
0 Style ->
1 name long dash
1 definition ON/OFF DASHES
1 offset 1.5
1 dashes [6]
2 dashes 3*1.,2.5,0.1,0.333333333333333
1 mask 3
1 end_offset 0.
#END_OF_UGC
