/*
 * Checks how {{name}} variables in slide text are filled in and listed. Each case builds a
 * one-slide deck from the texts of a paragraph's runs, passes the file's bytes through the code
 * under test, and parses the result again to compare run by run. That shows which run a value
 * landed in, not just the paragraph's text.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { extractPptxWorkflowVariables, replacePptxWorkflowVariables } from './variables.ts';

/**
 * Texts go in unescaped, so they must already be valid XML. Each run gets its own font size (1000,
 * 1100, ...), which keeps neighbours distinct in formatting.
 */
const box = (...runs: readonly string[]) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="2" name="Box"/><p:cNvSpPr/><p:nvPr/></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p>${runs.map((text, at) => `<a:r><a:rPr sz="${at + 10}00"/><a:t>${text}</a:t></a:r>`).join('')}</a:p></p:txBody></p:sp>`;

const runsOf = (file: Uint8Array) =>
  parsePptx(file).slides[0]!.shapes[0]!.textLines![0]!.runs!.map(run => run.text);

test('a value stands where its variable began, whatever runs it was typed in', () => {
  // Names are trimmed before matching, so ' name ' fills {{name}}, while '' is dropped. The
  // value's & and < must survive escaping on writing and decoding on reading.
  const values = { ' name ': 'R&D <1>', other: 'x', '': 'y' };
  // In the first case the variable covers characters 5 to 15 of the joined text: the first run
  // takes the value, 'me' is emptied, and the third keeps what follows the braces.
  const cases: readonly (readonly [readonly string[], readonly string[], number])[] = [
    [['Dear {{ na', 'me', ' }}, hello'], ['Dear R&D <1>', ', hello'], 1],
    [['{{name}}{{missing}}', '{{other}}'], ['R&D <1>{{missing}}', 'x'], 2],
    [['{{template-label:name}} {{}}'], ['{{template-label:name}} {{}}'], 0],
    [['a {{name', '}}{{na', 'me}} b'], ['a R&D <1>', 'R&D <1>', ' b'], 2],
  ];
  for (const [before, after, count] of cases) {
    const file = slideFile([box(...before)]);
    const { pptx, replacementCount } = replacePptxWorkflowVariables(file, values);
    assert.equal(replacementCount, count);
    assert.deepEqual(runsOf(pptx).filter(Boolean), after);
    // Strict equality on the arrays means the very same object: with nothing replaced, the package
    // isn't written again.
    if (count === 0) assert.equal(pptx, file);
  }
});

test('variables are listed once, in the order in which they are met', () => {
  const file = slideFile([box('{{b}} {{ a', ' }}'), box('{{b}}{{template-label:x}}{{c}}')]);
  assert.deepEqual(extractPptxWorkflowVariables(file), ['b', 'a', 'c']);
  assert.equal(replacePptxWorkflowVariables(file, { ' ': 'x' }).pptx, file);
});
