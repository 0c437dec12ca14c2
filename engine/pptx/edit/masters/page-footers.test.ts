/*
 * Sets page footers on a deck with two slides and reads them back through the parser, so what
 * counts is the stored package. The steps build on each other and can't change places: the first
 * slide has its notes before anything is set, the second gets them only after the last setting.
 * Each check lists both slides' notes pages and then the handout master, with undefined where
 * there is none.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import type { DeckOperation } from '#pptx/edit/batch/operation-kinds.ts';
import { runBatch } from '#pptx/edit/batch/run-batch.ts';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { getPartXml } from '#pptx/stored/package/part-map.ts';
import { slideFile } from '#test-support/office-file.ts';
import type { PageFooters } from './page-footers.ts';

test('notes pages and handouts show the same in their corners, also pages that are made later', () => {
  const builder = PptxBuilder.fromBuffer(slideFile(['', '']));
  const run = (...operations: DeckOperation[]) => runBatch(builder, operations);
  const set = (footers: PageFooters) => run({ type: 'presentation.pageFooters', slideIndex: 0, ...footers });
  const shown = () => {
    const { slides, handoutFields } = parsePptx(builder.parts);
    const pages = [...slides.map(({ notes }) => notes?.fields), handoutFields];
    return pages.map(fields => fields?.map(({ type, text, field }) => `${type} ${field ?? text}`).sort());
  };
  const note = (slideIndex: number): DeckOperation => ({ type: 'slide.notes', slideIndex, text: 'Say' });
  run(note(0));
  assert.deepEqual(shown(), [['sldNum slidenum'], undefined, undefined]);
  const date = { text: '1/2/2027', field: 'datetime1' };
  set({ date, header: 'Board & friends', number: true });
  const corners = ['dt datetime1', 'hdr Board & friends', 'sldNum slidenum'];
  assert.deepEqual(shown(), [corners, undefined, corners]);
  const master = '/ppt/notesMasters/notesMaster1.xml';
  // Only the footer was left out, so it alone gets a flag; the flags have to stand between the
  // color map and the notes styles.
  assert.match(getPartXml(builder.parts, master)!, /<p:clrMap [^>]*><p:hf ftr="0"\/><p:notesStyle>/);
  // A corner that a master lost comes back with a place and an id of its own.
  const lost = getPartXml(builder.parts, master)!.replace(
    /<p:sp>(?:(?!<\/p:sp>).)*type="ftr".*?<\/p:sp>/,
    '',
  );
  builder.setPartXml(master, lost);
  // Header and date are missing here, so both go again: a setting replaces the one before.
  set({ footer: 'Draft', number: false });
  run(note(1));
  assert.deepEqual(shown(), [['ftr Draft'], ['ftr Draft'], ['ftr Draft']]);
  const ids = [...getPartXml(builder.parts, master)!.matchAll(/cNvPr id="(\d+)"/g)].map(([, id]) => id);
  assert.equal(new Set(ids).size, ids.length);
});
