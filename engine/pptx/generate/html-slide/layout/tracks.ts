// The columns and rows of a grid.
import { lengthIn } from './box.ts';

/** A width, or a share of what is left. */
export interface Track {
  readonly length?: number;
  readonly share?: number;
}

/** The tracks that a template names; `whole` is what percentages are taken of. */
export function readTracks(template: string | undefined, whole: number | undefined): Track[] {
  const text = template?.trim() ?? '';
  if (text === '' || text === 'none') return [];
  return splitTracks(text).flatMap(piece => {
    const [, count, repeated] = /^repeat\(\s*(\d+)\s*,(.*)\)$/i.exec(piece) ?? [];
    if (count !== undefined)
      return Array.from({ length: Math.min(100, Number(count)) }, () => readTracks(repeated, whole)).flat();
    const within = /^minmax\((.*)\)$/i.exec(piece)?.[1];
    const size = within === undefined ? piece : splitTracks(within.replace(',', ' ')).at(-1)!;
    const share = /^([\d.]+)fr$/.exec(size)?.[1];
    if (share !== undefined) return [{ share: Number(share) }];
    const length = lengthIn(size, whole);
    return [length === undefined ? {} : { length }];
  });
}

/** Pieces between blanks; those in parentheses stay together. */
const splitTracks = (text: string): string[] => text.match(/[\w-]+\((?:[^()]|\([^()]*\))*\)|[^\s]+/g) ?? [];

/** Lengths that fill a space; a track without a size takes what its content needs, or a share. */
export function sizeTracks(
  tracks: readonly Track[],
  space: number | undefined,
  gap: number,
  contentOf: (index: number) => number,
): number[] {
  const fixed = tracks.map(
    (track, index) => track.length ?? (track.share === undefined ? contentOf(index) : 0),
  );
  const shares = tracks.reduce((sum, { share = 0 }) => sum + share, 0);
  const used = fixed.reduce((sum, length) => sum + length, 0) + gap * Math.max(0, tracks.length - 1);
  if (space === undefined)
    return fixed.map((length, index) => (tracks[index]!.share === undefined ? length : contentOf(index)));
  const left = Math.max(0, space - used);
  if (shares > 0) return fixed.map((length, index) => length + (left * (tracks[index]!.share ?? 0)) / shares);
  const open = tracks.filter(({ length }) => length === undefined).length;
  return fixed.map((length, index) => (tracks[index]!.length === undefined ? length + left / open : length));
}
