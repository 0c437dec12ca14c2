// The effects by which slides come onto the screen, with the options that each has and their values.
import { type Check, isRecord, named, StrictFaults } from '#core/checks/value-checks.ts';

/**
 * Values are kept as one string with spaces between them, so lists can be joined: `${sides}
 * ${corners}` allows eight directions. knownEffect splits them again.
 */
const sides = 'l u r d';
const corners = 'lu ru ld rd';
const axes = 'horz vert';
const ways = 'in out';
const turns = 'l r';
/**
 * Text and not booleans, since options are strings that are written as attributes.
 */
const flags = '0 1';
const spokes = '1 2 3 4 8';

/** By effect; an option without a list of values takes any text. */
const effects: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  none: {},
  blinds: { dir: axes },
  checker: { dir: axes },
  circle: {},
  comb: { dir: axes },
  cover: { dir: `${sides} ${corners}` },
  cut: { thruBlk: flags },
  diamond: {},
  dissolve: {},
  fade: { thruBlk: flags },
  newsflash: {},
  plus: {},
  pull: { dir: `${sides} ${corners}` },
  push: { dir: sides },
  random: {},
  randomBar: { dir: axes },
  split: { orient: axes, dir: ways },
  strips: { dir: corners },
  wedge: {},
  wheel: { spokes },
  wipe: { dir: sides },
  zoom: { dir: ways },
  conveyor: { dir: turns },
  doors: { dir: axes },
  ferris: { dir: turns },
  flash: {},
  flip: { dir: turns },
  flythrough: { dir: ways, hasBounce: flags },
  gallery: { dir: turns },
  glitter: { dir: sides, pattern: 'diamond hexagon' },
  honeycomb: {},
  pan: { dir: sides },
  prism: { dir: sides, isContent: flags, isInverted: flags },
  reveal: { thruBlk: flags, dir: turns },
  ripple: { dir: `center ${corners}` },
  shred: { pattern: 'strip rectangle', dir: ways },
  switch: { dir: turns },
  vortex: { dir: sides },
  warp: { dir: ways },
  wheelReverse: { spokes },
  window: { dir: axes },
  morph: { option: 'byObject byWord byChar' },
  ...Object.fromEntries(
    'fallOver drape curtains wind prestige fracture crush peelOff pageCurlSingle pageCurlDouble airplane origami'
      .split(' ')
      .map(name => [name, { invX: flags, invY: flags }]),
  ),
};

/** An effect with its options, where a model or a script wrote them; files may hold others. */
export const knownEffect: Check = (errors, value, path) => {
  // Collectors of another kind let each effect pass, as do null and values without a kind in text;
  // those are for the other checks to judge.
  if (!(errors instanceof StrictFaults) || !isRecord(value) || typeof value.kind !== 'string') return;
  named(Object.keys(effects))(errors, value.kind, `${path}.kind`);
  // Asking for an own key keeps a kind such as “constructor” from finding what objects inherit. An
  // unknown kind has its fault already and ends at the next line, without faults about its
  // options.
  const options = Object.hasOwn(effects, value.kind) ? effects[value.kind]! : undefined;
  if (!options || !isRecord(value.options)) return;
  for (const [name, given] of Object.entries(value.options)) {
    const at = `${path}.options.${name}`;
    // For push, { dir: 'lu' } fails, since “lu” isn't among “l u r d”. { thruBlk: '1' } is
    // reported as no option, with “only dir”; for circle, which has none, that reads “only none”.
    if (Object.hasOwn(options, name)) named(options[name]!.split(' '))(errors, given, at);
    else
      errors.push(`${at} is no option of “${value.kind}”, only ${Object.keys(options).join(', ') || 'none'}`);
  }
};
