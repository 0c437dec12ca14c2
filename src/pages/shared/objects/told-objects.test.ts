/*
 * Checks the text for one chart, for one diagram and for two objects together.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ChartFacts } from '#charts/edit/facts/chart-facts.ts';
import type { DiagramFacts } from '#smartart/model/diagram-facts.ts';
import { toldObjects } from './told-objects.ts';

test('a selected object is told with what it says', () => {
  const [one, other] = ['Chart 1', 'Diagram 2'].map(name => ({ name, format: { altText: 'By month' } }));
  // The casts let the facts hold no more than a title or the texts of items.
  const chart = { elements: [{ name: 'title', shown: 'Costs' }] } as unknown as ChartFacts;
  const diagram = { items: [{ text: 'Ask' }, { text: 'Pay' }] } as unknown as DiagramFacts;
  assert.equal(toldObjects([one!], { chart }), 'Chart 1, Costs, By month');
  assert.equal(toldObjects([other!], { diagram }), 'Diagram 2, Ask, Pay, By month');
  // With several selected, their alternative text is left out.
  assert.equal(toldObjects([one!, other!]), '2 objects: Chart 1 and Diagram 2');
});
