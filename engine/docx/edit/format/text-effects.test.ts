/*
 * Applies looks through a whole editor session, then checks the font that the model reads back and
 * the order in which the elements stand. `letters` makes a document of one run and applies each
 * look as an edit of its own, so a later look meets what the earlier ones wrote. The last test
 * reads the package's bytes instead, because it is about the root element, which lies outside the
 * body.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { serialize } from '#core/lossless/node.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { formatText } from './format-text.ts';
import { type TextLook, textLook } from './text-look.ts';

const blue =
  '<w14:textFill xmlns:w14="http://schemas.microsoft.com/office/word/2010/wordml"><w14:solidFill><w14:srgbClr w14:val="0000FF"/></w14:solidFill></w14:textFill>';

/** Three letters with these properties, after the changes one by one. */
function letters(properties: string, ...looks: readonly TextLook[]) {
  const run = `<w:r><w:rPr>${properties}</w:rPr><w:t>abc</w:t></w:r>`;
  const session = new WordEditorSession(parseDocx(wordFile(`<w:p>${run}</w:p>`)));
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 3 } });
  for (const look of looks) session.run('Look', formatText(textLook(look)));
  const { document } = session;
  const [paragraph] = document.model.blocks;
  // The character after the name keeps `w:b` from matching `w:body`; closing tags don't match
  // either, so each element counts once.
  const names = [
    ...serialize(document.body).matchAll(/<(w14:(?:glow|shadow|text\w+)|w:(?:b|shadow|rPrChange))[ />]/g),
  ];
  return {
    font: paragraph?.kind === 'paragraph' ? paragraph.runs[0]!.font : undefined,
    names: names.map(([, name]) => name).join(' '),
  };
}

test('a chosen color shows on letters that had another fill', () => {
  assert.equal(letters(blue).font?.color, '#0000ff');
  // Passes only if `textColor` also drops the `w14:textFill`, which wins over `w:color`.
  assert.equal(letters(blue, { color: '#ff0000' }).font?.color, '#ff0000');
});

test('effects stand in their order behind older properties, and leave with what they are called', () => {
  const old = `<w:b/><w:shadow/>${blue}<w:rPrChange w:id="1" w:author="A"><w:rPr/></w:rPrChange>`;
  // Applied as shadow, glow, outline, but placed by rank: glow 0, shadow 1, textOutline 3, before
  // the textFill at 4.
  const all = letters(old, { shadow: true }, { glow: true }, { outline: true });
  assert.equal(all.names, 'w:b w:shadow w14:glow w14:shadow w14:textOutline w14:textFill w:rPrChange');
  assert.ok(all.font?.glow && all.font.textOutline);
  // Taking away `w14:shadow` must spare `w:shadow`, which has the same local name and differs only
  // by prefix.
  const none = letters(old, { shadow: true }, { glow: true }, { glow: false }, { shadow: false });
  assert.equal(none.names, 'w:b w:shadow w14:textFill w:rPrChange');
});

test('older programs are told that they may pass over the effects', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>abc</w:t></w:r></w:p>')));
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 3 } });
  session.run('Look', formatText(textLook({ outline: true })));
  const written = new TextDecoder().decode(session.document.package.bytes('word/document.xml'));
  assert.match(written, /<w:document [^>]*xmlns:w14=[^>]*mc:Ignorable="w14"/);
});
