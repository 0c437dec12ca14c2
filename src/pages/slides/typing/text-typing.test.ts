import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideTextRun } from '#drawing/model/text.ts';
import type { Slide } from '#pptx/deck-model/slide.ts';
import { FormatPainter } from './format-painter.ts';
import { TextTyping } from './text-typing.ts';

/** A view whose only shape has this text, with a stretch of it selected. */
function typingIn(runs: readonly SlideTextRun[], from: number, to: number) {
  const text = runs.map(run => run.text).join('');
  const shape = { id: 2, textEditable: true, textContent: text, textLines: [{ text, level: 0, runs }] };
  const at = (offset: number) => ({ paragraph: 0, offset });
  const view = {
    deck: {},
    slide: { index: 0, shapes: [shape] } as unknown as Slide,
    selection: { shapes: [2], text: { anchor: at(from), focus: at(to) } },
    session: { text: () => ({}) },
    equations: { editor: { isOpen: false } },
    withSlide: (slide: Slide) => slide,
    edit(_: unknown, { foreseen, select }: { foreseen: Slide; select: never }) {
      view.deck = {};
      view.slide = foreseen;
      view.selection = select;
    },
  };
  return { view, typing: new TextTyping(view as never) };
}

test('who writes over a link goes on writing in it until the caret leaves', () => {
  const hyperlink = { kind: 'url', url: 'https://a.b' } as const;
  const { view, typing } = typingIn([{ text: 'a ' }, { text: 'plan', bold: true, hyperlink }], 2, 6);
  const links = () =>
    view.slide.shapes[0]!.textLines!.flatMap(({ runs }) =>
      runs.map(run => (run.hyperlink ? `[${run.text}]` : run.text)),
    ).join('');
  for (const letter of 'idea') typing.insert(letter);
  assert.equal(links(), 'a [idea]');
  typing.forgetLook();
  typing.insert('!');
  assert.equal(links(), 'a [idea]!');
});

test('the brush takes how a link looks, and not where it leads', () => {
  const hyperlink = { kind: 'url', url: 'https://a.b' } as const;
  const { view, typing } = typingIn([{ text: 'plan', bold: true, hyperlink }, { text: ' b' }], 0, 4);
  const tools = {
    typing,
    equations: { editor: { isOpen: false }, format: () => false },
    ...{ repeatBy() {}, tellFrameSoon() {}, focusSlide() {} },
  };
  const painter = new FormatPainter(Object.assign(view, tools) as never);
  const events = Object.assign(globalThis, { addEventListener() {} });
  painter.toggle();
  Object.assign(events, { addEventListener: undefined });
  const place = (offset: number) => ({ paragraph: 0, offset });
  view.selection = { shapes: [2], text: { anchor: place(4), focus: place(6) } };
  painter.finish();
  assert.deepEqual(view.slide.shapes[0]!.textLines![0]!.runs, [
    { text: 'plan', bold: true, hyperlink },
    { text: ' b', bold: true },
  ]);
});
