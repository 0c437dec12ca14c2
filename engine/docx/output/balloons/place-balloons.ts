// What stands beside a page on paper: each balloon at the height of its text, or as near as the others leave room. What
// finds none goes on the next page.
import { type WrappedLine, wrapRuns } from '#painting/text/wrap-runs.ts';
import type { SceneFont } from '#types/scene.ts';
import type { TextMeasurer } from '#types/text-measurer.ts';

export interface PaperBalloon {
  /** Of its text on the page, in points; nothing on a page that it was carried over to. */
  readonly at?: { readonly x: number; readonly y: number };
  /** Bold, before the text. */
  readonly label: string;
  readonly text: string;
  readonly color: string;
}

export interface PlacedBalloon extends PaperBalloon {
  readonly top: number;
  readonly height: number;
  readonly lines: readonly WrappedLine[];
}

export const padding = 4;
const gap = 4;
const font: SceneFont = {
  family: 'Calibri',
  fallbackFamilies: ['Carlito', 'sans-serif'],
  size: 8,
  color: '#000000',
};

/** `room` is the column in points; `scale` tells how much smaller the page beside it is. */
export function placeBalloons(
  balloons: readonly PaperBalloon[],
  room: { readonly width: number; readonly top: number; readonly bottom: number },
  place: (y: number) => number,
  measure: TextMeasurer,
): { readonly placed: readonly PlacedBalloon[]; readonly left: readonly PaperBalloon[] } {
  const space = room.bottom - room.top;
  const placed: PlacedBalloon[] = [];
  let used = 0;
  for (const balloon of balloons) {
    const lines = fitting(linesOf(balloon, room.width - 2 * padding, measure), space - 2 * padding);
    const height = heightOf(lines) + 2 * padding;
    if (used + height > space) break;
    used += height + gap;
    const wanted = balloon.at ? place(balloon.at.y) : room.top;
    const before = placed.at(-1);
    const free = before ? before.top + before.height + gap : room.top;
    placed.push({ ...balloon, top: Math.max(wanted, free), height, lines });
  }
  return { placed: pulledUp(placed, room.bottom), left: balloons.slice(placed.length).map(withoutPlace) };
}

const withoutPlace = ({ label, text, color }: PaperBalloon): PaperBalloon => ({ label, text, color });

/** Those at the foot of the page move up as far as it takes. */
function pulledUp(balloons: readonly PlacedBalloon[], bottom: number): readonly PlacedBalloon[] {
  let end = bottom;
  return balloons
    .toReversed()
    .map(balloon => {
      const top = Math.min(balloon.top, end - balloon.height);
      end = top - gap;
      return { ...balloon, top };
    })
    .toReversed();
}

function linesOf(
  { label, text }: PaperBalloon,
  width: number,
  measure: TextMeasurer,
): readonly WrappedLine[] {
  const runs = [
    ...(label ? [{ text: `${label} `, font: { ...font, bold: true } }] : []),
    { text: text.replaceAll('\n', '\v'), font },
  ];
  return wrapRuns(runs, width, { first: 0, others: 0, tab: x => x + 24 }, measure);
}

const heightOf = (lines: readonly WrappedLine[]): number =>
  lines.reduce((sum, { ascent, descent }) => sum + ascent + descent, 0);

/** A text that is longer than a page ends with "…". */
function fitting(lines: readonly WrappedLine[], room: number): readonly WrappedLine[] {
  let count = lines.length;
  while (count > 1 && heightOf(lines.slice(0, count)) > room) count--;
  if (count === lines.length) return lines;
  const last = lines[count - 1]!;
  const end = { ...last.pieces[0]!, text: '…' };
  return [...lines.slice(0, count - 1), { ...last, pieces: [end] }];
}
