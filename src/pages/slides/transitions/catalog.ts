// The transitions that a person can choose from, and the ways in which each can go.
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import { tr } from '#types/tr.ts';

type Options = SlideTransition['options'];

/**
 * Options may leave out whatever the stored format takes for granted, so two ways must not be
 * compared as they stand: `{}` and `{ dir: 'l' }` are the same way of a push. wholeOptions fills
 * them up first, and wayOf does so on both sides.
 */
export interface TransitionWay {
  readonly label: string;
  readonly options: Options;
}

/**
 * The kind, not the label, is what the other tables go by: usual, usualDir, contentKinds and the
 * scenes of faces.ts. The two can differ, as `pull` is labelled Uncover, `zoom` is labelled Box,
 * and Zoom is the label of `warp`.
 */
export interface CatalogTransition {
  /** The name of the stored effect; `none` for no effect. */
  readonly kind: string;
  readonly label: string;
  /** The heading under which the gallery has it. */
  readonly group?: string;
  readonly durationMs: number;
  /** The first is what a person gets at once; none where there is only one way. */
  readonly ways: readonly TransitionWay[];
}

const way = (label: string, options: Options): TransitionWay => ({ label, options });

/**
 * The value of dir says where the motion goes, not where it comes from, so From Left is `r` and
 * From Top is `d`. From Right needs no dir, because usualDir has `l` for each kind that uses this
 * list.
 */
const sides = () => [
  way(tr('From Right'), {}),
  way(tr('From Top'), { dir: 'd' }),
  way(tr('From Left'), { dir: 'r' }),
  way(tr('From Bottom'), { dir: 'u' }),
];
/**
 * All four name their dir, since none of them is the default of cover or pull, which is `l`. For
 * strips the default is `lu`, so a stored one without a dir counts as From Bottom-Right, although
 * a new one starts with From Top-Right.
 */
const corners = () => [
  way(tr('From Top-Right'), { dir: 'ld' }),
  way(tr('From Bottom-Right'), { dir: 'lu' }),
  way(tr('From Top-Left'), { dir: 'rd' }),
  way(tr('From Bottom-Left'), { dir: 'ru' }),
];
const leftOrRight = () => [way(tr('From Right'), {}), way(tr('From Left'), { dir: 'r' })];
/**
 * This mirrors by invX instead of dir; facesOf treats `1` or `true` there like a dir of `r`,
 * swapping the two edges and turning their sides around.
 */
const turnedOver = () => [way(tr('Left'), {}), way(tr('Right'), { invX: '1' })];
/**
 * The same four directions as in sides, with isInverted set; the cube of faces.ts then puts its
 * middle in front of the screen instead of behind it.
 */
const within = () => [
  way(tr('Within, from Right'), { isInverted: '1' }),
  way(tr('Within, from Top'), { dir: 'd', isInverted: '1' }),
  way(tr('Within, from Left'), { dir: 'r', isInverted: '1' }),
  way(tr('Within, from Bottom'), { dir: 'u', isInverted: '1' }),
];
/**
 * Vertical comes first and so is what a person gets at once, yet a stored transition without a dir
 * is horizontal by usualDir, and wayOf gives 1 for it.
 */
const upright = () => [way(tr('Vertical'), { dir: 'vert' }), way(tr('Horizontal'), {})];

const entry = (
  kind: string,
  label: string,
  durationMs: number,
  ways: readonly TransitionWay[] = [],
): CatalogTransition => ({ kind, label, durationMs, ways });

/**
 * Makes copies with the heading added; `none` is the one entry that doesn't pass through here and
 * so has no group.
 */
const inGroup = (group: string, entries: readonly CatalogTransition[]) =>
  entries.map(each => ({ ...each, group }));

let catalog: readonly CatalogTransition[] | undefined;

/** In the order of the gallery. */
export function transitionCatalog(): readonly CatalogTransition[] {
  // Built at the first call and then kept, so the labels stay as tr gave them at that time, and
  // callers share one array.
  catalog ??= [
    entry('none', tr('None'), 0),
    ...inGroup(tr('Subtle'), [
      entry('morph', tr('Morph'), 2000, [
        way(tr('Objects'), { option: 'byObject' }),
        way(tr('Words'), { option: 'byWord' }),
        way(tr('Characters'), { option: 'byChar' }),
      ]),
      entry('fade', tr('Fade'), 700, [way(tr('Smoothly'), {}), way(tr('Through Black'), { thruBlk: '1' })]),
      entry('push', tr('Push'), 1000, [
        way(tr('From Bottom'), { dir: 'u' }),
        way(tr('From Left'), { dir: 'r' }),
        way(tr('From Right'), {}),
        way(tr('From Top'), { dir: 'd' }),
      ]),
      entry('wipe', tr('Wipe'), 1000, sides()),
      entry('split', tr('Split'), 1500, [
        way(tr('Vertical Out'), { orient: 'vert' }),
        way(tr('Vertical In'), { orient: 'vert', dir: 'in' }),
        way(tr('Horizontal Out'), {}),
        way(tr('Horizontal In'), { dir: 'in' }),
      ]),
      entry('cut', tr('Cut'), 100, [way(tr('Direct'), {}), way(tr('Through Black'), { thruBlk: '1' })]),
      entry('cover', tr('Cover'), 1000, [...sides(), ...corners()]),
      entry('pull', tr('Uncover'), 1000, [...sides(), ...corners()]),
      entry('circle', tr('Circle'), 1000),
      entry('diamond', tr('Diamond'), 1000),
      entry('plus', tr('Plus'), 1000),
      entry('zoom', tr('Box'), 1000, [way(tr('Out'), {}), way(tr('In'), { dir: 'in' })]),
      entry('randomBar', tr('Random Bars'), 1000, upright()),
      entry('reveal', tr('Reveal'), 3400, leftOrRight()),
      entry('flash', tr('Flash'), 1000),
      entry('strips', tr('Strips'), 1000, corners()),
      entry('newsflash', tr('Newsflash'), 1000),
      entry('wedge', tr('Wedge'), 1000),
    ]),
    ...inGroup(tr('Exciting'), [
      entry('blinds', tr('Blinds'), 1600, upright()),
      entry('comb', tr('Comb'), 1000, [way(tr('Horizontal'), {}), way(tr('Vertical'), { dir: 'vert' })]),
      entry('checker', tr('Checkerboard'), 2000, [
        way(tr('From Left'), {}),
        way(tr('From Top'), { dir: 'vert' }),
      ]),
      entry('wheel', tr('Clock'), 1000, [way(tr('Clockwise'), { spokes: '1' }), way(tr('Four Spokes'), {})]),
      entry('dissolve', tr('Dissolve'), 1200),
      entry('prism', tr('Cube'), 1200, [...sides(), ...within()]),
      entry('flip', tr('Flip'), 1200, leftOrRight()),
      entry('gallery', tr('Gallery'), 1600, leftOrRight()),
      entry('switch', tr('Switch'), 1250, leftOrRight()),
      entry('doors', tr('Doors'), 1400, upright()),
      entry('warp', tr('Zoom'), 900, [way(tr('In'), { dir: 'in' }), way(tr('Out'), {})]),
      entry('glitter', tr('Glitter'), 3900, sides()),
      entry('honeycomb', tr('Honeycomb'), 4400),
      entry('vortex', tr('Vortex'), 4000, sides()),
      entry('shred', tr('Shred'), 2000, [
        way(tr('Strips'), {}),
        way(tr('Rectangles'), { pattern: 'rectangle' }),
      ]),
      entry('ripple', tr('Ripple'), 1400),
      entry('pageCurlDouble', tr('Page Curl'), 1250, turnedOver()),
      entry('pageCurlSingle', tr('Single Page Curl'), 1250, turnedOver()),
      entry('peelOff', tr('Peel Off'), 1250, turnedOver()),
      entry('airplane', tr('Airplane'), 1250, turnedOver()),
      entry('origami', tr('Origami'), 1250, turnedOver()),
      entry('fallOver', tr('Fall Over'), 2000, turnedOver()),
      entry('drape', tr('Drape'), 3000, turnedOver()),
      entry('curtains', tr('Curtains'), 6000),
      entry('wind', tr('Wind'), 2000, turnedOver()),
      entry('prestige', tr('Prestige'), 2000),
      entry('fracture', tr('Fracture'), 2000),
      entry('crush', tr('Crush'), 2000),
      entry('random', tr('Random'), 1000),
    ]),
    ...inGroup(tr('Dynamic Content'), [
      entry('pan', tr('Pan'), 1000, sides()),
      entry('ferris', tr('Ferris Wheel'), 2000, leftOrRight()),
      entry('conveyor', tr('Conveyor'), 1600, leftOrRight()),
      entry('window', tr('Window'), 1400, upright()),
      entry('flythrough', tr('Fly Through'), 800, [way(tr('In'), {}), way(tr('Out'), { dir: 'out' })]),
    ]),
  ];
  return catalog;
}

/** What a transition that is to be any of them comes to: the same one for the same `seed`, so that two displays agree. */
export function chosenAtRandom(transition: SlideTransition, seed: string): SlideTransition {
  if (transition.kind !== 'random') return transition;
  // Without `random` the result can't be another transition that is still to be chosen. The order
  // of the remaining entries matters: adding, removing or moving one changes what a seed leads to,
  // so displays agree only if their catalogs do.
  const all = transitionCatalog().filter(({ kind }) => !/^(?:none|random|morph)$/.test(kind));
  // A rolling hash that the remainder keeps below 10,007. The seed `a` gives 7 * 31 + 97 = 314;
  // with the 50 entries left, 314 % 50 = 14 picks strips, and its first way gives `{ dir: 'ld' }`.
  // An empty seed stays at 7.
  const number = Array.from(seed).reduce((sum, letter) => (sum * 31 + letter.charCodeAt(0)) % 10_007, 7);
  const { kind, ways } = all[number % all.length]!;
  // The rest of the stored transition is kept; only the effect and its options are replaced, with
  // no options for an entry without ways.
  return { ...transition, kind, options: ways[0]?.options ?? {} };
}

/** What a schema takes for granted, so that both ways of writing it count as one. */
const usual: Readonly<Record<string, Options>> = {
  fade: { thruBlk: '0' },
  cut: { thruBlk: '0' },
  split: { orient: 'horz', dir: 'out' },
  zoom: { dir: 'out' },
  wheel: { spokes: '4' },
  prism: { isContent: '0', isInverted: '0' },
  warp: { dir: 'out' },
  flythrough: { dir: 'in', hasBounce: '0' },
  glitter: { pattern: 'diamond' },
  morph: { option: 'byObject' },
  shred: { pattern: 'strip', dir: 'in' },
  strips: { dir: 'lu' },
};
/**
 * Kept apart from usual because many kinds share a value. A kind may stand in both tables, as
 * prism and glitter do, but its dir belongs in only one of them: wholeOptions lets this one win.
 */
const usualDir: Readonly<Record<string, string>> = {
  push: 'l',
  wipe: 'l',
  cover: 'l',
  pull: 'l',
  randomBar: 'horz',
  blinds: 'horz',
  comb: 'horz',
  checker: 'horz',
  doors: 'horz',
  window: 'horz',
  ...Object.fromEntries(
    ['reveal', 'pan', 'prism', 'flip', 'gallery', 'conveyor', 'ferris', 'switch', 'glitter', 'vortex'].map(
      kind => [kind, 'l'],
    ),
  ),
};

/** The options of an effect with those that the file leaves out. */
export function wholeOptions(kind: string, options: Options): Options {
  const dir = usualDir[kind];
  // Later spreads win, so given options override both tables, and a kind in neither gets its
  // options back as they are. For prism, `{ isInverted: '1' }` becomes isContent `0`, isInverted
  // `1` and dir `l`.
  return { ...usual[kind], ...(dir && { dir }), ...options };
}

/**
 * For these kinds transitionPainter takes separate stills of backgrounds and contents, so a kind
 * missing here travels with its background.
 */
const contentKinds = new Set(['pan', 'ferris', 'conveyor', 'window', 'flythrough']);

/** Whether only the contents of the slides travel, while the background stays where it is. */
export const movesContents = ({ kind, options }: Pick<SlideTransition, 'kind' | 'options'>): boolean =>
  contentKinds.has(kind) || (kind === 'prism' && /^(1|true)$/.test(options.isContent ?? ''));

/** The entry of a stored transition; nothing for an effect that isn't in the gallery. */
export function entryOf(transition: SlideTransition | undefined): CatalogTransition | undefined {
  // A slide without a transition gets the entry `none`, so nothing comes back only for a kind that
  // the catalog lacks.
  const kind = transition?.kind ?? 'none';
  return transitionCatalog().find(each => each.kind === kind);
}

/** Which of its entry's ways a transition goes, counted from 0; -1 for none of them. */
export function wayOf({ kind, options }: SlideTransition): number {
  // Sorting makes the order in which options were written irrelevant. A wheel with `{}` and one
  // with spokes `4` get the same key, so both are way 1, while spokes `3` matches neither way and
  // gives -1.
  const key = (some: Options) => JSON.stringify(Object.entries(wholeOptions(kind, some)).sort());
  return (
    entryOf({ kind, options, advanceOnClick: true })?.ways.findIndex(
      each => key(each.options) === key(options),
    ) ?? -1
  );
}
