#UGC:2 LINESTYLE 887 360 0 1 1 0 0 0 \
#- VERS 0 0                                                          \
#- HOST                                                              \
#- LINK                                                              \
#- DBID                                                              \
#- REVS 0,                                                           \
#- RELL 0,                                                           \
#- UOBJ_ID 0 0 0                                                     \
#-END_OF_UGC_HEADER
#Kov/Lumidex data file, written by the documentation system Lumidex
@Style 1 0
0 1 ->
@name 2 10
1 2 long dash
@definition 3 10
1 3 ON/OFF DASHES
@offset 4 2
1 4 3FF8
@dashes 5 2
1 5 [6]
$3*3FF,4004,3FB9R,3FD5R
@mask 6 1
1 6 3
@end_offset 7 2
1 7 0
#END_OF_UGC
