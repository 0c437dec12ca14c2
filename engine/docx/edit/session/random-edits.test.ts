/*
 * Runs random edits through an editing session and checks that nothing is lost on the way: saved
 * bytes read back with the same text, undo leads back to the first document object, and rejecting
 * tracked changes restores text, style and alignment. Seeds drive the choice of selection and
 * command. The long runs share one helper, which tolerates commands that refuse with a user-facing
 * error; the rejection test keeps its own loop and tolerates none. A last test pins where the
 * caret goes when its paragraph is deleted.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { test } from 'node:test';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { blocksBeside } from '#docx/edit/clipboard/insert-blocks.ts';
import { markdownBlocks } from '#docx/edit/clipboard/other-programs/markdown.ts';
import { pasteDocument } from '#docx/edit/clipboard/paste-document.ts';
import { caretAt, type WordPosition } from '#docx/edit/document/positions.ts';
import { formatParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { formatText } from '#docx/edit/format/format-text.ts';
import { alignment } from '#docx/edit/format/paragraph-changes.ts';
import { bold, clearedLook } from '#docx/edit/format/run-changes.ts';
import { moveLevels } from '#docx/edit/lists/list-levels.ts';
import { toggleList } from '#docx/edit/lists/toggle-list.ts';
import { resolveAll } from '#docx/edit/review/resolving/accept-reject.ts';
import { insertBreak, insertSectionBreak } from '#docx/edit/sections/breaks.ts';
import { applyStyle } from '#docx/edit/styles/apply-style.ts';
import { outsideObjects } from '#docx/edit/text/object-spans.ts';
import { newParagraph } from '#docx/edit/typing/new-paragraph.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import { WordEditorSession } from '#docx/editor/editor-session.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { wordFile } from '#test-support/office-file.ts';
import { randomBelow } from '#test-support/random-below.ts';
import { sampleFiles } from '#test-support/samples.ts';
import { UserFacingError } from '#types/errors.ts';

/**
 * The pasted paragraphs bring an alignment of their own, so one that outlives a rejection shows up
 * in the comparison of jc elements.
 */
const centered = '<w:p><w:pPr><w:jc w:val="center"/></w:pPr><w:r><w:t>pasted</w:t></w:r></w:p>';

/**
 * Seeds pick commands by index, so adding or moving an entry changes the edits that a given seed
 * stands for. The commands are built once and run many times, on different documents.
 */
const tracked = [
  formatText(bold(true)),
  formatText(clearedLook),
  formatParagraphs(alignment('center')),
  toggleList('bullet'),
  moveLevels(1),
  applyStyle('Heading1'),
  newParagraph,
  replaceSelection('typed'),
  replaceSelection(''),
  replaceSelection('a\nb\tc\nd'),
  pasteDocument(new OfficePackage(wordFile(centered + centered))),
  blocksBeside(markdownBlocks('- item'), 'after'),
];
/** Breaks also divide tables and sections, which nobody can track. */
const commands = [...tracked, insertBreak('page'), insertSectionBreak('nextPage')];

/**
 * A table counts as the one word 'table', so the text in its cells is not compared after saving.
 */
const textOf = ({ blocks }: WordDocumentModel) =>
  blocks.flatMap(block => (block.kind === 'paragraph' ? block.runs.map(run => run.text) : ['table']));

/** Edits at random, compares what a new reading of the saved file gives, and takes every step back. */
function editAtRandom(model: WordDocumentModel, name: string, steps: number, seed: number): void {
  // The undo loop below must get back to the very first document, so the history may not drop old
  // steps.
  const session = new WordEditorSession(model, { history: { steps: Number.POSITIVE_INFINITY } });
  const before = session.document;
  const random = randomBelow(seed);
  // Odd seeds track their changes and even ones don't: of the seeds 1 and 2, the first run is
  // tracked.
  const track = seed % 2 ? { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } } : {};
  const place = (paragraph: number): WordPosition => {
    const { node, text } = session.document.paragraphs[paragraph]!;
    // The end of the text is a valid offset too, hence the + 1. An offset that falls within an
    // object is moved out of it.
    return { paragraph, offset: outsideObjects(node, random(text.length + 1)) };
  };
  for (let step = 0; step < steps; step++) {
    const { length } = session.document.paragraphs;
    // Without paragraphs there is nowhere to put a selection; the run ends here, before the
    // comparisons.
    if (length === 0) return;
    const anchor = place(random(length));
    // One time in three the selection is a caret. Otherwise it ends zero to two paragraphs further
    // on, and no later than the last.
    const focus = random(3) ? place(Math.min(anchor.paragraph + random(3), length - 1)) : anchor;
    session.select({ anchor, focus });
    try {
      session.run('Step', commands[random(commands.length)]!, track);
    } catch (error) {
      // A command may refuse a selection with a message for the user. Any other error fails the
      // test, with the step at which it came.
      assert.ok(error instanceof UserFacingError, `${name}, step ${step}: ${(error as Error).stack}`);
    }
  }
  const edited = session.document.model;
  assert.deepEqual(textOf(parseDocx(edited.package.toBytesView())), textOf(edited), name);
  while (session.undo());
  // Strict equality asks for the same object, not for one with the same content.
  assert.equal(session.document, before, name);
}

test('tracked edits that are all rejected leave the first text, set as it was', () => {
  const run = (text: string) => `<w:r><w:t xml:space="preserve">${text}</w:t></w:r>`;
  const p = (text: string) => `<w:p>${text && run(text)}</w:p>`;
  const title = `<w:p><w:pPr><w:pStyle w:val="Title"/><w:jc w:val="end"/></w:pPr>${run('three')}</w:p>`;
  const cells = `<w:tc>${p('in a')}${p('cell')}</w:tc><w:tc>${p('beside')}</w:tc>`;
  const figure = `<w:p>${run('Figure ')}<w:fldSimple w:instr=" SEQ Figure ">${run('12')}</w:fldSimple></w:p>`;
  const file = wordFile(
    `${p('one two')}${figure}${p('')}${title}<w:tbl><w:tr>${cells}</w:tr></w:tbl>${p('four five')}`,
  );
  const track = { track: { author: 'Ann', date: '2026-01-01T00:00:00Z' } };
  for (let seed = 1; seed <= 25; seed++) {
    const session = new WordEditorSession(parseDocx(file));
    // Style comes before alignment whatever their order in the file. Without a pPr the paragraph
    // itself is searched, which gives an empty list.
    const settingsOf = (node: LosslessNode) =>
      elements(first(node, 'pPr') ?? node, 'pStyle').concat(elements(first(node, 'pPr') ?? node, 'jc'));
    const texts = () =>
      session.document.paragraphs.map(({ text, node }) => [text, ...settingsOf(node).map(serialize)]);
    // The texts are taken before the first edit, as the measure for what is left after the
    // rejection.
    const [before, random] = [texts(), randomBelow(seed)];
    for (let step = 0; step < 8; step++) {
      // Both ends of the selection are chosen from the paragraphs as the step finds them, since
      // the step before may have added or removed some.
      const { paragraphs } = session.document;
      const place = (paragraph: number) => {
        const { node, text } = paragraphs[paragraph]!;
        return { paragraph, offset: outsideObjects(node, random(text.length + 1)) };
      };
      const anchor = place(random(paragraphs.length));
      session.select({ anchor, focus: place(Math.min(anchor.paragraph + random(3), paragraphs.length - 1)) });
      session.run('Step', tracked[random(tracked.length)]!, track);
    }
    session.run('Reject', resolveAll('reject'));
    assert.deepEqual(texts(), before, `seed ${seed}`);
  }
});

test('a thousand random edits, taken back step by step, give the first document', () => {
  const run = '<w:r><w:rPr><w:i/></w:rPr><w:t>word by word</w:t></w:r>';
  const link = `<w:hyperlink w:anchor="x">${run}</w:hyperlink>`;
  const cell = `<w:tc><w:p>${run}</w:p></w:tc>`;
  const control = `<w:sdt><w:sdtPr/><w:sdtContent><w:p>${run}</w:p></w:sdtContent></w:sdt>`;
  const body = `<w:p>${run}${link}</w:p>\n<w:p/><w:tbl><w:tr>${cell}${cell}</w:tr></w:tbl>${control}<w:p>${run}</w:p>`;
  // Two runs of 500 steps make the thousand, one tracked and one not.
  for (const seed of [1, 2]) editAtRandom(parseDocx(wordFile(body)), 'small', 500, seed);
});

test('real documents take edits of every kind', () => {
  // The seed is the file's position in the list, so every second document is edited with tracking.
  for (const [seed, file] of sampleFiles('docx').entries()) {
    let model: WordDocumentModel;
    try {
      model = parseDocx(readFileSync(file));
    } catch {
      // Samples that can't be read are passed over, as only editing is tested here.
      continue;
    }
    editAtRandom(model, basename(file), 25, seed);
  }
});

test('a caret stays inside the text that is left', () => {
  const session = new WordEditorSession(parseDocx(wordFile('<w:p/><w:p/>')));
  session.select(caretAt(1, 0));
  // The command names no selection, so the old one is brought inside what is left: paragraph 1
  // becomes min(1, 0) = 0.
  session.run('Deleting', edit => {
    edit.body.children.pop();
    return undefined;
  });
  assert.deepEqual(session.selection, caretAt(0, 0));
});
