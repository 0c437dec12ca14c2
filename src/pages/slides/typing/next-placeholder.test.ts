/*
 * Parses a slide whose empty body is drawn before its empty title and expects the title to be the
 * one that waits for text, so the order of drawing must not decide where typing goes.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parsePptx } from '#pptx/reading/parse-pptx.ts';
import { slideFile } from '#test-support/office-file.ts';
import { waitingPlaceholder } from './next-placeholder.ts';

const placeholder = (id: number, type: string) =>
  `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${type}"/><p:cNvSpPr/><p:nvPr><p:ph type="${type}"/></p:nvPr></p:nvSpPr><p:spPr/><p:txBody><a:bodyPr/><a:p/></p:txBody></p:sp>`;

test('whoever types on a new slide writes its title, also where the text lies below it', () => {
  const deck = parsePptx(slideFile([placeholder(2, 'body') + placeholder(3, 'title')]));
  assert.equal(waitingPlaceholder({ slide: deck.slides[0] })?.placeholderType, 'TITLE');
});
