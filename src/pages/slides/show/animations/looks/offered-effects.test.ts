/*
 * Takes the effects of the catalogue the whole way from written XML to a look. `written` puts a
 * preset's behaviors into a minimal slide and reads them back, and `lookOf` then shows the result
 * at two moments. This ties writer, reader and looks together: a change in one that the others
 * don't follow shows up here, with the effect's label and subtype in the message.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parseXmlText } from '#core/xml/parse.ts';
import { effectCatalog, waysOfEffect } from '#pptx/animations/effect-catalog.ts';
import { type Preset, presetBehaviors } from '#pptx/animations/presets.ts';
import { readEffects } from '#pptx/animations/read-effects.ts';
import { lookOf } from './animation-looks.ts';
import { plainLook } from './look.ts';

const place = { left: 0.2, top: 0.2, right: 0.4, bottom: 0.4 };

/** The effect as it is read from what is written for it. */
function written(preset: Preset, ms: number) {
  const { presetClass, presetId, presetSubtype } = preset;
  const numbers = `presetID="${presetId}" presetClass="${presetClass}" presetSubtype="${presetSubtype}"`;
  const node = `<cTn ${numbers} nodeType="clickEffect"><childTnLst>${presetBehaviors(preset, '2', ms)}</childTnLst></cTn>`;
  const slide = `<p:sld xmlns:p="p" xmlns:a="a"><p:timing><p:cTn nodeType="mainSeq">${node}</p:cTn></p:timing></p:sld>`;
  return readEffects(parseXmlText(slide), {})[0]!;
}

test('each effect that is offered is seen on its way, and ends where it should', () => {
  // Each effect is tested as listed and in each of its ways; a way may bring its own `presetId`,
  // otherwise the effect's stays.
  const presets = effectCatalog().flatMap(({ label, durationMs, ...preset }) => [
    { label, durationMs, ...preset },
    ...waysOfEffect(preset).map(({ subtype, presetId = preset.presetId }) => ({
      ...{ label, durationMs, ...preset },
      ...{ presetId, presetSubtype: subtype },
    })),
  ]);
  for (const { label, durationMs, ...preset } of presets) {
    const effect = written(preset, durationMs);
    const [halfWay, end] = [0.4, 1].map(at => lookOf(effect, at, place));
    const name = `${label} ${preset.presetSubtype}`;
    // Effects without a duration have no way to be seen on, so only their end is checked.
    if (durationMs > 0) assert.notDeepEqual(halfWay, plainLook, name);
    if (preset.presetClass === 'exit') assert.equal(end!.opacity, 0, name);
    if (preset.presetClass !== 'entr') continue;
    const { move, scale, turn, opacity } = end!;
    const values = [...move, ...scale, turn, opacity];
    // An entrance must end unmoved, at full size, unturned and opaque; the small tolerance allows
    // for rounding in the formulas.
    for (const [at, value] of [0, 0, 1, 1, 0, 1].entries())
      assert.ok(Math.abs(values[at]! - value) < 1e-3, `${name} ${values}`);
  }
});
