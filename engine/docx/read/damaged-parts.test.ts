/*
 * Builds a small document whose styles part is damaged in one of four ways, then takes it through
 * opening, typing, a refused write to the styles and saving. The loop registers one test per kind
 * of damage, and each starts from its own package. The package from the first step is needed again
 * at the end, when the saved file is made and its styles are compared with the text that went in.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { OfficePackage } from '#core/package/office-package.ts';
import { DamagedPartError } from '#core/part/errors.ts';
import { caretAt } from '#docx/edit/document/positions.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { packageForSave } from '#docx/edit/save/package-for-save.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { relationships, wordFile, wordNamespaces } from '#test-support/office-file.ts';
import { parseDocx } from './open-document.ts';

const style = (id: string, size: number) =>
  `<w:style w:type="paragraph" w:styleId="${id}"><w:rPr><w:sz w:val="${size}"/></w:rPr></w:style>`;
const whole = `<w:styles ${wordNamespaces}>${style('One', 40)}${style('Two', 60)}</w:styles>`;
/**
 * Ends 20 characters into the second style, at `<w:style w:type="par`, so the cut falls inside an
 * attribute value while style One before it stays complete.
 */
const cut = whole.slice(0, whole.indexOf(style('Two', 60)) + 20);

const fileWith = (styles: string) =>
  wordFile('<w:p><w:pPr><w:pStyle w:val="One"/></w:pPr><w:r><w:t>Plan</w:t></w:r></w:p>', {
    'word/_rels/document.xml.rels': relationships({ rId1: ['styles', 'styles.xml'] }),
    'word/styles.xml': styles,
  });

// The last value tells whether style One can still be read. A string pattern replaces the first
// match only: the ampersand lands in the id of style Two, while the stray end tag comes before
// style One.
for (const [damage, styles, isFound] of [
  ['cut short', cut, true],
  ['with a stray ampersand', whole.replace('Two', 'T&wo'), true],
  ['with a tag that ends nothing', whole.replace('<w:style ', '</w:p><w:style '), false],
  ['empty', '', false],
] as const) {
  test(`a document whose styles are ${damage} opens, is edited and keeps them as they are stored`, () => {
    const pkg = new OfficePackage(fileWith(styles));
    const model = parseDocx(pkg);
    assert.deepEqual(pkg.damagedParts(), ['word/styles.xml']);
    const block = model.blocks[0]!;
    // Sizes are stored in half-points, so the 40 of style One reads as 20. Where the style is
    // lost, the size must be something else.
    assert.equal(block.kind === 'paragraph' && block.runs[0]?.font?.size === 20, isFound);

    const session = new WordEditorSession(model);
    session.select(caretAt(0, 0));
    session.run('Typing', replaceSelection('New '));
    // Typing leaves the styles alone and works; an edit that asks for the damaged part to write in
    // it must throw.
    assert.throws(
      () => session.run('Style', edit => void writeMainPart(edit, 'styles').children.push('<w:style/>')),
      DamagedPartError,
    );
    // The refused edit must leave the typed text as it was.
    assert.equal(session.document.paragraphs[0]!.text, 'New Plan');
    const saved = packageForSave(session.document.package, model.part, pkg).toBytesView();
    assert.equal(new TextDecoder().decode(new OfficePackage(saved).bytes('word/styles.xml')), styles);
  });
}
