/*
 * Checks which source wins in `TextStyles`: a presentation-wide style of size 24 replaces the
 * master's 18 for plain text but leaves body text alone, and without one the master's 18 holds.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { TextStyles, textKind } from './text-styles.ts';

test('plain text looks as the whole presentation says, not as its master does', () => {
  const style = (size: number) => [{ para: {}, char: { size } }];
  const own = new Map([textKind.other, textKind.body].map(kind => [kind, style(18)] as const));
  const sizeOf = (styles: TextStyles, kind: number) => styles.of(kind)[0]?.char.size;
  const styles = new TextStyles(own, style(24));
  assert.deepEqual([sizeOf(styles, textKind.other), sizeOf(styles, textKind.body)], [24, 18]);
  assert.equal(sizeOf(new TextStyles(own, undefined), textKind.other), 18);
});
