/*
 * Checks how a page with colored paper is divided into a pale and a plain layer while the main
 * text is edited.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { pageScene } from '#docx/layout/paint/page-scene.ts';
import { pagesOf, paragraph, part, section } from '#test-support/documents/small-pages.ts';
import { pageLayers } from './page-layers.ts';

// Plain is painted after pale, so paper left in it would hide the header. Each layer must hold one
// text and nothing else.
test('colored paper covers no header while the text is edited', () => {
  const shows = section('<w:headerReference w:type="default" r:id="header1"/>');
  const pages = pagesOf(paragraph('Text'), shows, { header1: part('hdr', paragraph('Header')) });
  const page = pages.page(0);
  const scene = pageScene(page, pages.measure, { pageColor: '#FFEEDD', diagnostics: [] });
  const { pale, plain } = pageLayers(scene.primitives, page.section, 'word/document.xml', true);
  const kinds = (layer: typeof pale) => layer.map(({ kind }) => kind);
  assert.deepEqual([kinds(pale), kinds(plain)], [['text'], ['text']]);
});
