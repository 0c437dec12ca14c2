/*
 * Holds text painted through a remembering context against text painted through a fresh plain one,
 * then counts how often words reach the canvas itself. Both tests compare or provoke the stretch
 * that glyphRun gives a text for a layout width. Word widths are kept for the whole module and not
 * for one context, so a word counted in the second test must not occur in the first.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { Canvas } from 'skia-canvas';
import { fontsChanged } from '#painting/fonts/display-families.ts';
import type { PaintContext } from '#painting/text/context-font.ts';
import { glyphRun } from '#painting/text/glyph-run.ts';
import { withRememberedSettings } from './remembered-settings.ts';
import { paintContext, readySkia } from './skia.ts';

readySkia();
const plain = () => paintContext(new Canvas(500, 100));
const font = { family: 'Calibri', size: 11, color: '#000000' };
const stretchIn = (context: PaintContext, text: string, layoutWidth: number, more = {}) =>
  glyphRun(context, { kind: 'text', x: 0, y: 50, text, layoutWidth, font: { ...font, ...more } }).stretch;

test('a text whose words are known is stretched as one that is measured anew', () => {
  const context = withRememberedSettings(plain());
  // The second text repeats 'crate ', 'every ' and 'The ' from the first, so those come from
  // memory, while 'clerk' without its blank is a new word. Two blanks in a row give 'clerk ' and a
  // lone ' '.
  const texts = ['The clerk  counted every crate ', 'crate every The clerk', ' ', '   ', 'Привет, 世界 שלום'];
  const looks = [
    {},
    { bold: true },
    { size: 20 },
    { letterSpacing: 2 },
    { family: 'Courier New' },
    { scaleX: 1.5 },
  ];
  for (const look of looks) {
    for (const text of texts) {
      const natural = glyphRun(plain(), { kind: 'text', x: 0, y: 0, text, font: { ...font, ...look } }).width;
      for (const part of [1, 0.9, 1.3]) {
        const expected = stretchIn(plain(), text, natural * part, look);
        // One context serves all looks, so widths remembered under one look would show up here if
        // they were used for the next.
        assert.equal(
          stretchIn(context, text, natural * part, look),
          expected,
          `${text} ${JSON.stringify(look)}`,
        );
      }
    }
  }
});

test('words are measured once, and again when other faces may show them', () => {
  const context = plain();
  const measured: string[] = [];
  // Bound before the method is replaced below, so the call for 'x' is neither counted nor
  // remembered.
  const measure = context.measureText.bind(context);
  const remembering = withRememberedSettings(context);
  // withRememberedSettings returns the context it was given, so its own calls of measureText
  // arrive here too.
  remembering.measureText = text => {
    measured.push(text);
    return measure(text);
  };
  const width = measure('x').width;
  const paint = (text: string) => stretchIn(remembering, text, width);
  paint('lantern lantern');
  // Trimmed, because 'lantern ' and 'lantern' are remembered as two words.
  const first = measured.filter(text => text.trim() === 'lantern').length;
  paint('lantern lantern');
  assert.equal(measured.filter(text => text.trim() === 'lantern').length, first);
  fontsChanged();
  paint('lantern lantern');
  assert.equal(measured.filter(text => text.trim() === 'lantern').length, 2 * first);
});
