// Text that shrinks until it fits its shape.
import type { TextBody } from '#text/model/text-body.ts';

/** Both are fractions, as files keep them: of every font size, and what is taken from the spacing of lines. */
export interface TextFit {
  readonly fontScale: number;
  readonly spacingReduction: number;
}

/** Shapes that fit their text are this much higher than the text itself, and as much wider where it doesn't wrap. */
export const fittedShare = 1.01;

export const unfitted: TextFit = { fontScale: 1, spacingReduction: 0 };

const fit = (fontScale: number, spacingReduction: number): TextFit => ({ fontScale, spacingReduction });

/** From the first that fits on, text is small enough. Titles shrink once, and keep their spacing. */
const titleSteps = [unfitted, fit(0.9, 0)];
const bodySteps = [
  unfitted,
  fit(1, 0.1),
  fit(0.925, 0.1),
  fit(0.925, 0.2),
  ...[0.85, 0.775, 0.7, 0.625, 0.55, 0.475, 0.4, 0.325, 0.25].map(scale => fit(scale, 0.2)),
];

const isTitle = ({ placeholderType }: TextBody) =>
  placeholderType === 'TITLE' || placeholderType === 'CENTER_TITLE';

/** The fit that the file keeps, as the text was last drawn; whoever edits the text finds a new one. */
export function storedFit(body: TextBody): TextFit {
  if (body.autoSize !== 'TEXT_TO_FIT_SHAPE') return unfitted;
  const { autoFitFontScale: scale = 1, autoFitLineSpacingReduction: reduction = 0 } = body;
  return fit(scale > 0 ? Math.min(scale, 1) : 1, Math.min(1, Math.max(0, reduction)));
}

/** The largest text whose height is at most `room`; the smallest there is when none fits. */
export function findFit(body: TextBody, room: number, heightOf: (fit: TextFit) => number): TextFit {
  const steps = isTitle(body) ? titleSteps : bodySteps;
  if (heightOf(unfitted) <= room) return unfitted;
  let [tooLarge, small] = [0, steps.length - 1];
  while (small - tooLarge > 1) {
    const middle = (tooLarge + small) >> 1;
    if (heightOf(steps[middle]!) <= room) small = middle;
    else tooLarge = middle;
  }
  return steps[small]!;
}
