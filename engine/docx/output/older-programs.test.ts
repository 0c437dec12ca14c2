/*
 * Builds a package with newer features in its body, a header, a comments part and an add-in part,
 * and checks the counts by version. A document with none of them must give an empty list.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseDocx } from '#docx/read/open-document.ts';
import { relationships, wordFile } from '#test-support/office-file.ts';
import { lostInOlderPrograms } from './older-programs.ts';

test('what earlier versions don’t know is counted, in headers and comments too', () => {
  const names =
    'xmlns:w14="http://schemas.microsoft.com/office/word/2010/wordml" xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  // Only w14:glow counts here: the plain w:shadow shares a local name with w14:shadow but isn't
  // that effect.
  const letters = '<w:r><w:rPr><w:shadow/><w14:glow w14:rad="9"/></w:rPr><w:t>a</w:t></w:r>';
  const file = wordFile(`<w:p ${names}>${letters}<m:oMath/><m:oMath/></w:p>`, {
    'word/_rels/document.xml.rels': relationships({
      rId1: ['header', 'header1.xml'],
      rId2: ['http://schemas.microsoft.com/office/2011/relationships/commentsExtended', 'more.xml'],
    }),
    'word/header1.xml': `<w:hdr xmlns:w="w" ${names}><w:p><m:oMath/></w:p></w:hdr>`,
    'word/webextensions/webextension1.xml': '<a/>',
    'word/webextensions/taskpanes.xml': '<a/>',
    'word/more.xml': '<a:b xmlns:a="a"><a:c a:done="0"/><a:c a:done="1"/><a:c a:paraIdParent="1"/></a:b>',
  });
  const lost = lostInOlderPrograms(parseDocx(file)).map(({ since, count }) => `${since}: ${count}`);
  // Equations: two in the body and one in the header. Then the glow, one done comment with one
  // answer, and one add-in; taskpanes.xml isn't counted.
  assert.deepEqual(lost, ['2007: 3', '2010: 1', '2013: 2', '2013: 1']);
  assert.deepEqual(lostInOlderPrograms(parseDocx(wordFile('<w:p/>'))), []);
});
