/*
 * Checks the painting of letters from the change to the font that the document's model reports.
 * Each case opens a small document of its own, selects its three letters and runs the changes as
 * separate commands, so that every change meets what the earlier ones stored. The expectations
 * compare the font of the first run, which shows both that values come back unchanged and that a
 * change to one part leaves the others alone.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import type { CharacterChange } from '#drawing/write/characters.ts';
import { wordFile } from '#test-support/office-file.ts';
import { formatText } from './format-text.ts';
import { paintLetters } from './painted-letters.ts';

/** The font of letters after these changes, one by one. */
function painted(...changes: readonly CharacterChange[]) {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p><w:r><w:t>abc</w:t></w:r></w:p>')));
  session.select({ anchor: { paragraph: 0, offset: 0 }, focus: { paragraph: 0, offset: 3 } });
  for (const change of changes)
    session.run('Paint', formatText(paintLetters(change, { accent1: '#112233', dk1: '#000000' })));
  const [paragraph] = session.document.model.blocks;
  return paragraph?.kind === 'paragraph' ? paragraph.runs[0]!.font : undefined;
}

const stops = [
  { position: 0, color: '#ff0000' },
  { position: 1, color: '#0000ff|alpha=25000' },
];
/**
 * Shared by the cases, to see whether an outline outlives other changes.
 */
const line: CharacterChange = { textOutlineColor: '#00ff00', textOutlineWidthPt: 2 };

test('letters take fills, outlines and effects as those in drawn objects do, each without the others', () => {
  const fading = painted(
    { color: null, textGradientFill: { gradientStops: stops, gradientAngle: 90 } },
    line,
  );
  // Alpha counts in 100000ths: 25000 comes back as 0.25, so it has survived being turned round for
  // storing and again for reading.
  assert.deepEqual(fading?.gradientFill?.stops, [
    { position: 0, color: '#ff0000' },
    { position: 1, color: 'rgba(0,0,255,0.25)' },
  ]);
  assert.deepEqual([fading?.textOutline?.color, fading?.textOutline?.width], ['#00ff00', 2]);
  const dashed = painted(
    line,
    { textOutlineDash: 'dash' },
    { textEffects: { glow: { color: '#ff0000', radiusPt: 4 } } },
  );
  // The second change named only the dash, so the color has to come from the outline already
  // stored.
  assert.equal(dashed?.textOutline?.color, '#00ff00');
  assert.ok(dashed?.textOutline?.dash && dashed.glow?.radius === 4);
  assert.equal(painted({ color: null, textNoFill: true })?.noFill, true);
  // `null` takes away what an earlier change has set, here first the missing fill and then the
  // outline.
  const plain = painted({ textNoFill: true }, { textNoFill: null, color: 'theme:accent1' }, line, {
    textOutlineColor: null,
    textOutlineWidthPt: null,
  });
  assert.deepEqual([plain?.noFill, plain?.textOutline], [undefined, undefined]);
});
