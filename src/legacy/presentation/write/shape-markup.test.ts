import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { PptShape } from '#legacy/presentation/read/shapes.ts';
import { kindsOfLayout, layoutIndex } from './layouts.ts';
import { type DeckWriting, PagePart } from './page-part.ts';
import { shapesXml } from './shape-markup.ts';
import { TextStyles, textKind } from './text-styles.ts';

test('a plain title stays centered on a slide whose layout has another style for its titles', () => {
  const styles = new TextStyles(
    new Map([
      [textKind.title, [{ para: { align: 'ctr' }, char: {} }]],
      [textKind.centeredTitle, [{ para: { align: 'l' }, char: {} }]],
    ]),
    undefined,
  );
  const title: PptShape = {
    art: { id: 1, type: 1, flipH: false, flipV: false, properties: new Map() },
    rect: { left: 0, top: 0, right: 1, bottom: 1 },
    placeholder: 'title',
    text: { type: textKind.title, paragraphs: [] },
  };
  const writtenOn = (layout: number) =>
    shapesXml([title], new PagePart({} as DeckWriting, styles, kindsOfLayout(layout)));
  assert.match(writtenOn(layoutIndex.title), /<a:lvl1pPr[^>]* algn="ctr"/);
  assert.doesNotMatch(writtenOn(layoutIndex.content), /lvl1pPr/);
});
