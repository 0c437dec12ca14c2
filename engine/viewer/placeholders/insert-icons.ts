// The icons of an empty placeholder: each stands for something that can be put there.
import type { SlideShape } from '#pptx/deck-model/shape.ts';
import type { Box, PathCommand, PathPrimitive } from '#types/scene.ts';
import { resolvePlaceholderPromptLines } from './prompts.ts';
import { holdsContent, isPicturePlace } from './visible-shape.ts';

export type InsertIcon = 'picture' | 'smartart' | 'online' | 'media' | 'table' | 'chart';

const kinds: Readonly<Record<string, readonly InsertIcon[]>> = {
  OBJECT: ['picture', 'smartart', 'online', 'media', 'table', 'chart'],
  PICTURE: ['picture'],
  CLIP_ART: ['online'],
  MEDIA_CLIP: ['media'],
  TABLE: ['table'],
  CHART: ['chart'],
  ORG_CHART: ['smartart'],
};

/** In their order; none for a placeholder that holds something already. */
export function placeholderIconKinds(shape: SlideShape): readonly InsertIcon[] {
  if (isPicturePlace(shape)) return ['picture'];
  return holdsContent(shape) ? [] : (kinds[shape.placeholderType ?? ''] ?? []);
}

export interface PlacedIcon {
  readonly kind: InsertIcon;
  readonly box: Box;
}

/** What editors can put there so far; an icon that does nothing would only mislead. */
const offered: ReadonlySet<InsertIcon> = new Set(['picture', 'smartart', 'media', 'table', 'chart']);

const [usualSize, usualGap, perRow] = [26, 12, 3];

/**
 * How large marks are on a slide of that size, in points: small slides are shown larger, and posters smaller, and their
 * marks shall have the usual size then.
 */
export function markScale({ width, height }: { readonly width: number; readonly height: number }): number {
  const shrinks = Math.max(width / 960, height / 540);
  return shrinks > 1 ? shrinks : Math.min(1, width / 720);
}

/** The lines that say what the placeholder is for stand above its icons. */
function promptHeight(shape: SlideShape, width: number): number {
  const { placeholderLevelStyles, marginTopPt, marginLeftPt, marginRightPt, verticalAlign } = shape;
  if (verticalAlign !== 'top' || isPicturePlace(shape)) return 0;
  const { fontSize = 18 } = placeholderLevelStyles?.[0] ?? {};
  const [prompt] = resolvePlaceholderPromptLines(shape, []) ?? [];
  // Letters are about half as wide as they are high.
  const length = ((prompt?.text.length ?? 0) * fontSize) / 2;
  const lines = Math.max(1, Math.ceil(length / Math.max(fontSize, width - marginLeftPt - marginRightPt)));
  return marginTopPt + lines * fontSize * 1.2;
}

/**
 * Where the icons stand in a placeholder of that size, in points from its corner. Small ones have no room for them. `scale`
 * is that of the slide's marks.
 */
export function placeInsertIcons(
  shape: SlideShape,
  width: number,
  height: number,
  scale: number,
): readonly PlacedIcon[] {
  const [iconSize, gap] = [usualSize * scale, usualGap * scale];
  const icons = placeholderIconKinds(shape).filter(kind => offered.has(kind));
  const rows = Math.ceil(icons.length / perRow);
  const step = iconSize + gap;
  const columns = Math.min(perRow, icons.length);
  if (columns * step > width || rows * step > height) return [];
  const [left, top] = [(width - columns * step + gap) / 2, (height - rows * step + gap) / 2];
  if (top < promptHeight(shape, width)) return [];
  return icons.map((kind, index) => ({
    kind,
    box: {
      x: left + (index % perRow) * step,
      y: top + Math.floor(index / perRow) * step,
      width: iconSize,
      height: iconSize,
    },
  }));
}

type Points = readonly (readonly [number, number])[];

const line = (points: Points, closed = false): PathCommand[] => [
  ...points.map(([x, y], index): PathCommand => [index ? 'L' : 'M', x, y]),
  ...(closed ? ([['Z']] as PathCommand[]) : []),
];
const rect = (x: number, y: number, width: number, height: number) =>
  line(
    [
      [x, y],
      [x + width, y],
      [x + width, y + height],
      [x, y + height],
    ],
    true,
  );

/** A hill with the sun, as a sign for pictures. */
const hills = line([
  [0.14, 0.74],
  [0.4, 0.45],
  [0.58, 0.66],
  [0.7, 0.54],
  [0.86, 0.74],
]);

/** In a box of 1 by 1. */
const drawings: Readonly<Record<InsertIcon, readonly PathCommand[]>> = {
  picture: [...rect(0.08, 0.18, 0.84, 0.64), ...hills],
  online: [...rect(0.08, 0.08, 0.66, 0.5), ...rect(0.3, 0.42, 0.62, 0.48)],
  smartart: [
    ...rect(0.35, 0.1, 0.3, 0.26),
    ...rect(0.08, 0.64, 0.3, 0.26),
    ...rect(0.62, 0.64, 0.3, 0.26),
    ...line([
      [0.23, 0.64],
      [0.23, 0.5],
      [0.77, 0.5],
      [0.77, 0.64],
    ]),
    ...line([
      [0.5, 0.36],
      [0.5, 0.5],
    ]),
  ],
  media: [
    ...rect(0.08, 0.18, 0.84, 0.64),
    ...line(
      [
        [0.4, 0.34],
        [0.4, 0.66],
        [0.66, 0.5],
      ],
      true,
    ),
  ],
  table: [
    ...rect(0.08, 0.14, 0.84, 0.72),
    ...line([
      [0.08, 0.38],
      [0.92, 0.38],
    ]),
    ...line([
      [0.08, 0.62],
      [0.92, 0.62],
    ]),
    ...line([
      [0.5, 0.14],
      [0.5, 0.86],
    ]),
  ],
  chart: [
    ...line([
      [0.08, 0.1],
      [0.08, 0.9],
      [0.92, 0.9],
    ]),
    ...rect(0.22, 0.5, 0.14, 0.4),
    ...rect(0.46, 0.24, 0.14, 0.66),
    ...rect(0.7, 0.38, 0.14, 0.52),
  ],
};

/** Seen on dark and light slides alike. */
export const placeholderFrameStroke = '#8a8a8a';

export const iconPath = ({ kind, box }: PlacedIcon, scale: number): PathPrimitive => ({
  kind: 'path',
  ...box,
  commands: drawings[kind].map(
    ([letter, ...numbers]) => [letter, ...numbers.map(value => value * box.width)] as unknown as PathCommand,
  ),
  stroke: placeholderFrameStroke,
  strokeWidth: 1.25 * scale,
  lineJoin: 'round',
});
