// Documents that are read from text files, and written to them. A version of 0 is the newest one, a negative one takes
// the name as it stands where there is such a file.
#pragma once

// The document's number, or -1.
int txttool_file_open(const wchar_t *name, int version);

// 1, or 0 when the file could not be written: the old one is then as it was. So is the file that a document was read
// from when the document has not all of it.
int txttool_save(int document, const wchar_t *name, int version);

int txttool_dump(); // the document of the current text window, to the file txttool.inf
