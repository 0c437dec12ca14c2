/*
 * Checks how a slide's placeholder finds its counterpart on the layout, which prompt it shows
 * while empty, and when a frame counts as empty. The shapes are bare records from one builder, so
 * no file is read and nothing is drawn. Matching comes first because prompts rest on it: the
 * matched layout record supplies the words and also decides whether a remembered prompt still
 * holds.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import { isEmptyTextFrame } from './empty-frames.ts';
import { placeholderIconKinds } from './insert-icons.ts';
import { matchLayoutPlaceholder } from './layout-match.ts';
import {
  resolvePlaceholderPromptLines,
  withMasterPlaceholderPrompt,
  withPlaceholderPrompt,
} from './prompts.ts';

/**
 * `more` is spread last, so a test can override the defaults, even `isPlaceholder`. The cast
 * covers the fields that are left out.
 */
const placeholder = (placeholderType: string, more: Partial<SlideShape> = {}): SlideShape =>
  ({
    id: 1,
    name: '',
    shapeType: 'PLACEHOLDER',
    isPlaceholder: true,
    placeholderType,
    textContent: '',
    width: 100,
    height: 100,
    ...more,
  }) as SlideShape;

test('a placeholder finds its layout’s by number, else by kind', () => {
  const [title, first, second] = [
    placeholder('CENTER_TITLE'),
    placeholder('BODY', { placeholderIdx: 1 }),
    placeholder('BODY', { placeholderIdx: 4 }),
  ];
  const all = [title!, first!, second!];
  assert.equal(matchLayoutPlaceholder(placeholder('TITLE'), all), title);
  // The number beats the kind: a picture placeholder with index 4 gets the body with index 4.
  assert.equal(matchLayoutPlaceholder(placeholder('PICTURE', { placeholderIdx: 4 }), all), second);
  const unknown = placeholder('BODY', { placeholderIdx: 2 });
  assert.equal(matchLayoutPlaceholder(unknown, all), first);
  // Two bodies are related and neither has index 2, so the strict match gives up where the loose
  // one took the first. With a single body left, as below, there is no doubt and its differing
  // number is accepted.
  assert.equal(matchLayoutPlaceholder(unknown, all, { strictFamily: true }), undefined);
  assert.equal(matchLayoutPlaceholder(unknown, [second!], { strictFamily: true }), second);
});

test('an empty placeholder asks with its layout’s words, else with the usual ones', () => {
  const prompt = (layout: Partial<SlideShape>, type = 'BODY') =>
    resolvePlaceholderPromptLines(placeholder(type), [placeholder(type, layout)])?.map(line => line.text);
  const custom = { placeholderHasCustomPrompt: true };
  const line = (text: string) => ({ text, level: 0, runs: [] });
  assert.deepEqual(prompt({}), ['Click to add text']);
  assert.deepEqual(prompt({ ...custom, textContent: 'Your name', textLines: [line('Your name')] }), [
    'Your name',
  ]);
  assert.deepEqual(prompt({ ...custom, textContent: '  ' }), [' '], 'a prompt of blanks asks for nothing');
  // The flag alone isn't enough: without any text the layout has no prompt to lend, and the usual
  // one is used.
  assert.deepEqual(prompt(custom), ['Click to add text']);
  assert.equal(prompt({}, 'SLIDE_NUMBER'), undefined);
  assert.equal(withMasterPlaceholderPrompt(placeholder('SLIDE_NUMBER')).textContent, '‹#›');
});

test('prompts look as the first level of their placeholder', () => {
  const look = { level: 0, fontSize: 32, color: 'theme:dk1', align: 'center' } as const;
  const shape = placeholder('TITLE', { placeholderLevelStyles: [look] });
  const [line] = withPlaceholderPrompt(shape, []).textLines!;
  // The alignment belongs to the line, while the size must reach the run too, because only
  // character properties are copied into runs.
  assert.deepEqual([line!.fontSize, line!.align, line!.runs[0]!.fontSize], [32, 'center', 32]);
  assert.equal(
    withPlaceholderPrompt(shape, []),
    withPlaceholderPrompt(shape, []),
    'layouts are kept by the record',
  );
});

test('a prompt that is written anew on the layout shows on slides that stayed', () => {
  const shape = placeholder('BODY');
  const asked = (text: string) =>
    withPlaceholderPrompt(shape, [
      placeholder('BODY', { placeholderHasCustomPrompt: true, textContent: text }),
    ]).textContent;
  // Both calls pass the same slide record but a new layout record. The remembered prompt is
  // dropped because its source is no longer the same object.
  assert.deepEqual([asked('Your name'), asked('Your address')], ['Your name', 'Your address']);
});

test('only frames that hold nothing wait to be filled', () => {
  assert.ok(isEmptyTextFrame(placeholder('BODY')));
  for (const more of [
    { textContent: 'x' },
    { imageData: 'x' },
    { width: 1 },
    { sourceLayer: 'layout' },
    { diagram: {} },
  ] as const) {
    // One changed property at a time is enough to stop the frame from being empty; the message
    // names the case that failed.
    assert.ok(!isEmptyTextFrame(placeholder('BODY', more)), JSON.stringify(more));
  }
  assert.equal(placeholderIconKinds(placeholder('OBJECT')).length, 6);
  assert.deepEqual(placeholderIconKinds(placeholder('OBJECT', { imageData: 'x' })), []);
  assert.deepEqual(placeholderIconKinds(placeholder('TITLE')), []);
  const inDiagram = (type: 'solid' | 'picture') =>
    placeholderIconKinds(
      placeholder('', { isPlaceholder: false, smartArtTakesPicture: true, fill: { type } }),
    );
  assert.deepEqual([inDiagram('solid'), inDiagram('picture')], [['picture'], []]);
});
