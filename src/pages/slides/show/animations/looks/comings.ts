// How shapes come and go with the effects that the program knows.
import { type Shown, transitionFrame } from '#pages/slides/transitions/transition-frame.ts';
import type { SlideTransition } from '#pptx/deck-model/slide.ts';
import type { Look, Place } from './look.ts';

/** `there` runs from 0, where nothing is seen yet, to 1, where the shape stands as it is. */
type Coming = (there: number, subtype: number, place: Place) => Partial<Look>;

/** The sides that a subtype names: 1 for the top, 2 for the right, 4 for the bottom, 8 for the left. */
const isFrom = (subtype: number, side: 1 | 2 | 4 | 8) => (subtype & side) !== 0;

/** From beyond the edge of the slide. */
const fly: Coming = (there, subtype, { left, top, right, bottom }) => {
  const x = isFrom(subtype, 2) ? 1 - left : isFrom(subtype, 8) ? -right : 0;
  const y = isFrom(subtype, 4) ? 1 - top : isFrom(subtype, 1) ? -bottom : 0;
  return { move: [x * (1 - there), y * (1 - there)] };
};

const wipe: Coming = (there, subtype) => ({
  shown: [
    isFrom(subtype, 2) ? 1 - there : 0,
    isFrom(subtype, 4) ? 1 - there : 0,
    isFrom(subtype, 8) ? there : 1,
    isFrom(subtype, 1) ? there : 1,
  ],
});

const fade: Coming = there => ({ opacity: there });
const grow: Coming = there => ({ scale: [there, there] });
const float =
  (from: number): Coming =>
  there => ({ opacity: there, move: [0, from * (1 - there)] });

/** As a slide comes with the transition of that kind. */
const as =
  (kind: string, options: (subtype: number) => SlideTransition['options'] = () => ({})): Coming =>
  (there, subtype) => {
    const { shown } = transitionFrame({ kind, options: options(subtype), advanceOnClick: true }, there);
    return shown ? { within: shown } : {};
  };

const isInwards = (subtype: number) => subtype === 16;

/** A form that opens from the middle, or comes in from the edges around one that closes. */
const opening =
  (kind: 'circle' | 'diamond'): Coming =>
  (there, subtype, place) => {
    if (!isInwards(subtype)) return as(kind)(there, subtype, place);
    const [form] = as(kind)(1 - there, subtype, place).within ?? [];
    return form ? { within: [{ ...form, isHole: true } as Shown] } : {};
  };

const plus: Coming = (there, subtype, place) => {
  if (!isInwards(subtype)) return as('plus')(there, subtype, place);
  const edge = there / 2;
  const corners = [0, 1 - edge].flatMap(x => [0, 1 - edge].map(y => [x, y] as const));
  return { within: corners.map(([x, y]) => ({ rect: [x, y, edge, edge] })) };
};

/** The halves of a shape move apart or towards each other. */
const halves = (subtype: number): SlideTransition['options'] => ({
  orient: subtype === 26 || subtype === 42 ? 'horz' : 'vert',
  dir: subtype === 21 || subtype === 26 ? 'in' : 'out',
});

const across = (subtype: number) => ({ dir: subtype === 5 ? 'vert' : 'horz' });

/** The effects that bring a shape or take it away, by their numbers. */
export const comings: Readonly<Record<number, Coming>> = {
  2: fly,
  3: as('blinds', across),
  4: as('zoom', subtype => ({ dir: isInwards(subtype) ? 'in' : 'out' })),
  5: as('checker', across),
  6: opening('circle'),
  8: opening('diamond'),
  9: as('dissolve'),
  10: fade,
  13: plus,
  14: as('randomBar', across),
  16: as('split', halves),
  20: as('wedge'),
  21: as('wheel', subtype => ({ spokes: String(subtype || 1) })),
  22: wipe,
  23: grow,
  42: float(0.1),
  47: float(-0.1),
  53: there => ({ opacity: there, scale: [there, there] }),
};
