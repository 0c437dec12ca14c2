/*
 * Runs equation commands through a real editor session on tiny documents built from markup, then
 * checks the XML of the main part, the paragraph's text or the selection handed back. Each test
 * opens a session of its own, but the steps within one build on each other, so their order
 * matters. Keys are sent one at a time, with the selection carried from one to the next.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { caretAt } from '#docx/edit/document/positions.ts';
import { formatAt } from '#docx/edit/format/format-at.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { type TextLook, textLook } from '#docx/edit/format/text-look.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { MathInput } from '#math/edit/apply-edit.ts';
import type { MathSelection } from '#math/edit/places.ts';
import { wordFile } from '#test-support/office-file.ts';
import { insertEquation } from './insert-equation.ts';
import { equationsIn } from './stored-equations.ts';
import { formatInEquation, writeInEquation } from './write-equation.ts';

const sessionOf = (body: string) => new WordEditorSession(parseDocx(wordFile(body)));
const run = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;
/**
 * Decodes the bytes that the package gives for the part, so the patterns below test written XML
 * and not nodes in memory.
 */
const markup = ({ document }: WordEditorSession) =>
  new TextDecoder().decode(document.package.partPeek('word/document.xml'));
const track = { author: 'A', date: '2026-01-01T00:00:00Z' };

/** Writes in the equation at a place, from its beginning on. */
function write(session: WordEditorSession, offset: number, keys: string, tracked = false): void {
  // Each call begins at index 0 again, wherever an earlier call left off.
  let selection: MathSelection = { focus: { argument: '', index: 0 } };
  for (const key of keys) {
    // The sign ⌫ in a string of keys deletes backwards; other characters are typed as they are.
    const input: MathInput = key === '⌫' ? { delete: 'back' } : { type: key };
    // Built anew for each key, because it takes the selection at that moment. What done receives
    // becomes the place for the next key; without a result the old place is kept.
    const command = writeInEquation({ paragraph: 0, offset }, selection, input, {
      done: result => {
        selection = result?.selection ?? selection;
      },
    });
    // Steps that join as typing are undone together, which the first test relies on.
    session.run('Typing', command, { joins: 'typing', ...(tracked && { track }) });
  }
}

test('an equation asks for itself until somebody writes there', () => {
  const session = sessionOf('<w:p/>');
  session.run('Insert', insertEquation());
  assert.match(
    markup(session),
    /<w:sdt><w:sdtPr>.*<w:temporary\/><w:showingPlcHdr\/><w:equation\/><\/w:sdtPr><w:sdtContent><m:oMathPara/,
  );
  const prompt = markup(session);
  // Four keys, the blank at the end included, should leave a built fraction and no trace of the
  // content control or its prompt.
  write(session, 0, 'a/b ');
  assert.match(
    markup(session),
    /<w:p><m:oMathPara [^>]*><m:oMath><m:f>.*<\/m:f><\/m:oMath><\/m:oMathPara><\/w:p>/,
  );
  assert.doesNotMatch(markup(session), /sdt|Placeholder/);
  // One undo takes back all four keys and brings the prompt back exactly; the next one takes back
  // the insertion itself.
  session.undo();
  assert.equal(markup(session), prompt);
  session.undo();
  assert.match(markup(session), /<w:p\/>/);
});

test('among text an equation is one character of it, and selected text becomes one', () => {
  const session = sessionOf(`<w:p>${run('so x^2/3 is')}</w:p>`);
  // Offsets 3 to 8 cover “x^2/3”, which the insertion reads as the formula.
  session.select({ anchor: { paragraph: 0, offset: 3 }, focus: { paragraph: 0, offset: 8 } });
  session.run('Insert', insertEquation());
  const { node, text } = session.document.paragraph(0)!;
  assert.equal(text, 'so \ufffc is');
  assert.deepEqual(
    equationsIn(node).map(({ offset, display }) => [offset, display]),
    [[3, undefined]],
  );
  // The power stands inside the fraction, and the equation is followed directly by the next run,
  // without a display wrapper.
  assert.match(markup(session), /<m:f>.*<m:sSup>.*<\/m:f><\/m:oMath><w:r>/);
  // The five selected characters have become one, so offset 5 is now right before “is”.
  session.select(caretAt(0, 5));
  session.run('Insert', insertEquation({ text: 'a' }));
  assert.equal(session.document.paragraph(0)!.text, 'so \ufffc \ufffcis');
});

test('writing in an equation is tracked like any other text', () => {
  const math = (text: string) => `<m:r><m:t>${text}</m:t></m:r>`;
  const names = 'xmlns:m="http://schemas.openxmlformats.org/officeDocument/2006/math"';
  const session = sessionOf(`<w:p>${run('is ')}<m:oMath ${names}>${math('ab')}</m:oMath></w:p>`);
  // Offset 3 is the equation, behind the three characters of “is ”.
  write(session, 3, 'x', true);
  assert.match(
    markup(session),
    /<w:ins w:id="\d+" w:author="A" w:date="[^"]*"><m:r><m:t>x<\/m:t><\/m:r><\/w:ins><m:r>/,
  );
  // A letter typed under tracking and deleted again should vanish, not stay as a deletion.
  write(session, 3, 'y⌫', true);
  // With “y” gone the items are x, a and b, so 1 to 2 selects “a”. Had “y” stayed, this would hit
  // “x” and the pattern below would fail.
  const selection = { anchor: { argument: '', index: 1 }, focus: { argument: '', index: 2 } };
  const command = writeInEquation({ paragraph: 0, offset: 3 }, selection, { delete: 'back' });
  session.run('Deleting', command, { track });
  assert.match(
    markup(session),
    /x<\/m:t><\/m:r><\/w:ins><w:del [^>]*><m:r><m:t>a<\/m:t><\/m:r><\/w:del><m:r><m:t>b</,
  );
});

test('letters of an equation take on looks, and their weight and slant belong to the formula', () => {
  const letter = (text: string, style = '') => `<m:r>${style}<m:t>${text}</m:t></m:r>`;
  const upright = '<m:rPr><m:sty m:val="p"/></m:rPr><w:rPr><w:rFonts w:ascii="Cambria Math"/></w:rPr>';
  const equation = `<m:oMath>${letter('x', upright)}${letter('y')}</m:oMath>`;
  const session = sessionOf(`<w:p>${run('a')}${equation}</w:p>`);
  // Shortens the properties of each math run to one string: first the value of its math style,
  // then the Word properties without their wrapper and prefix. Bold “x” in its font thus reads “b
  // <rFonts …/>”.
  const styles = () =>
    Array.from(markup(session).matchAll(/<m:r>(.*?)<m:t>/g), ([, look]) =>
      look!.replace(/<m:rPr><m:sty m:val="(\w+)"\/><\/m:rPr>/, '$1 ').replace(/<\/?w:rPr\/?>|w:/g, ''),
    );
  // Covers the letter “a” at 0 and the whole equation at 1, so formatting of text has to reach
  // into the formula.
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 2 } });
  const format = (look: TextLook) => session.run('Format', formatText(textLook(look)));
  format({ bold: true, family: 'Arial' });
  // “x” was upright and turns bold; “y” names no style, which in a formula means italic, so it
  // turns bold italic. Neither takes on the other font.
  assert.deepEqual(styles(), ['b <rFonts ascii="Cambria Math"/>', 'bi ']);
  format({ bold: false, italic: false, underline: 'single' });
  assert.deepEqual(styles(), ['p <rFonts ascii="Cambria Math"/><u val="single"/>', 'p <u val="single"/>']);
  format({ plain: true });
  // Plain takes away the math style and the underline, but the math font stays.
  assert.deepEqual(styles(), ['<rFonts ascii="Cambria Math"/>', '']);
  const second = { anchor: { argument: '', index: 1 }, focus: { argument: '', index: 2 } };
  let selection: MathSelection | undefined;
  const command = formatInEquation({ paragraph: 0, offset: 1 }, second, textLook({ size: 20 }), result => {
    selection = result?.selection;
  });
  session.run('Format', command);
  // Sizes are stored in half points, so 20 becomes 40, and on “y” alone.
  assert.deepEqual(styles(), ['<rFonts ascii="Cambria Math"/>', '<sz val="40"/><szCs val="40"/>']);
  assert.deepEqual(selection, second);
  // The ribbon shows the size, from which a larger one follows.
  const whole = { anchor: { paragraph: 0, offset: 1 }, focus: { paragraph: 0, offset: 2 } };
  // Offsets 1 to 2 take the equation as one character of the paragraph; the 40 half points inside
  // it come back as 20.
  assert.equal(formatAt(session.document, whole).text.size, 20);
});
