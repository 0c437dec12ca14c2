// The pictures that fill elements of a chart: those that show, and those that wait with what the chart looked like as another
// kind.

import { first } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

/** The text of a chart with other relationships in the place of those that it names. */
export const withPictures = (text: string, other: (id: string) => string): string =>
  text.replace(/(:(?:embed|link)=")([^"]*)/g, (_, name: string, id: string) => name + other(id));

const picturesOf = (parts: StagedParts, part: string) =>
  parts.relationships(part).filter(({ type }) => type.endsWith('/image'));

/** Gives a part that was made of a chart the pictures that it names as that did. */
export function takePictures(parts: StagedParts, from: string, to: string): void {
  const pictures = picturesOf(parts, from);
  if (pictures.length === 0) return;
  const ids = new Map(
    pictures.map(({ id, target, external }) => [
      id,
      external ? parts.relateOutside(to, 'image', target) : parts.relate(to, 'image', target),
    ]),
  );
  const text = withPictures(serialize(first(parts.read(to))!), id => ids.get(id) ?? id);
  parts.take(to, new TextEncoder().encode(text));
  dropPictures(parts, to);
}

/** Those that no fill of the chart needs any more. */
export function dropPictures(parts: StagedParts, part: string): void {
  const pictures = picturesOf(parts, part);
  if (pictures.length === 0) return;
  const named = new Set<string>();
  withPictures(serialize(first(parts.read(part))!), id => {
    named.add(id);
    return id;
  });
  parts.unlink(part, new Set(pictures.flatMap(({ id }) => (named.has(id) ? [] : [id]))));
}
