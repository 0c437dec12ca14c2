/*
 * Follows pieces into a template and out again. Three are added in turn, each to the package that
 * the last call returned, and the result goes through bytes before it is read, so the checks see
 * what a saved file holds. The last one replaces the first, and is then opened as a document of
 * its own.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { contentTypes, relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { templatePieces, withTemplatePiece } from './template-pieces.ts';

/**
 * The style id differs between template and pieces, so finding it later proves that it came along
 * with the piece.
 */
const styles = (id: string) =>
  `<w:styles ${wordNamespaces}><w:style w:type="paragraph" w:styleId="${id}"><w:name w:val="${id}"/><w:rPr><w:b/></w:rPr></w:style></w:styles>`;

const fileWith = (text: string, style: string) =>
  new OfficePackage(
    wordFile(`<w:p><w:pPr><w:pStyle w:val="${style}"/></w:pPr><w:r><w:t>${text}</w:t></w:r></w:p>`, {
      '[Content_Types].xml': contentTypes({
        'word/document.xml': 'wordprocessingml.document.main',
        'word/styles.xml': 'wordprocessingml.styles',
      }),
      'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
      'word/styles.xml': styles(style),
    }),
  );

test('pieces kept in a template come back with their styles, and leave its text alone', () => {
  const template = fileWith('Dear Sir', 'Plain');
  assert.deepEqual(templatePieces(template), []);
  const once = withTemplatePiece(template, {
    name: 'Signature',
    kind: 'text',
    document: fileWith('Mia', 'Signed'),
  });
  const both = withTemplatePiece(once, {
    name: 'Top',
    kind: 'header',
    document: fileWith('Berg', 'Named'),
  });
  // The name differs from the first only in case and the kind is the same, so this replaces it.
  const made = new OfficePackage(
    withTemplatePiece(both, {
      name: 'signature',
      kind: 'text',
      document: fileWith('Mia Berg', 'Signed'),
    }).toBytesView(),
  );
  const pieces = templatePieces(made);
  // A replaced piece goes to the end of the list, which is why the header comes first.
  assert.deepEqual(
    pieces.map(({ name, kind, preview }) => [name, kind, preview]),
    [
      ['Top', 'header', 'Berg'],
      ['signature', 'text', 'Mia Berg'],
    ],
  );
  const piece = new OfficePackage(pieces[1]!.document());
  const main = piece.related('', 'officeDocument')!;
  const kept = new TextDecoder().decode(piece.bytes(piece.related(main, 'styles')!));
  assert.match(kept, /w:styleId="Signed"/);
  assert.equal(parseDocx(piece).blocks.length, 1);
  assert.deepEqual(made.bytes('word/document.xml'), template.bytes('word/document.xml'));
  // While a piece is added, the package link points to the part of the pieces; it has to lead back
  // to the text afterwards.
  assert.equal(made.related('', 'officeDocument'), 'word/document.xml');
});
