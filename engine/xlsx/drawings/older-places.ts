// Where the shapes of an older drawing lie, also those in groups.
import { attr, child, childElements, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';
import { edgesIn } from '#xlsx/read/note-shapes.ts';
import { edgesBox } from './note-boxes.ts';
import type { ObjectsOptions } from './shown-object.ts';

export interface OlderShape {
  readonly shape: XmlNode;
  /** In points of the sheet. */
  readonly box: Box;
}

/** In their order; those without a place stay away. */
export function olderShapes(
  root: XmlNode,
  places: Pick<ObjectsOptions, 'geometry' | 'pointsPerUnit'>,
): readonly OlderShape[] {
  const shapes = childElements(root).map(shape => {
    const edges = edgesIn(textContent(child(child(shape, 'ClientData'), 'Anchor')));
    return { shape, anchored: edges && edgesBox(edges, places), styled: styledBox(shape) };
  });
  const known = shapes.flatMap(({ anchored, styled }) => (anchored && styled ? [{ anchored, styled }] : []));
  return shapes.flatMap(({ shape, anchored, styled }) => {
    const box = anchored ?? (styled && settled(styled, known));
    if (!box) return [];
    return shape.name === 'group' ? membersOf(shape, box) : [{ shape, box }];
  });
}

interface KnownPlace {
  /** By the cells that it names, as wide and high as they are here. */
  readonly anchored: Box;
  /** As it lay where the file was written. */
  readonly styled: Box;
}

/**
 * Groups don't name cells. Where rows are higher here than they were there, the nearest shape that does tells by how much;
 * columns are all wider or narrower with the letters of the usual font.
 */
function settled(styled: Box, known: readonly KnownPlace[]): Box {
  const distance = (other: Box) => Math.abs(other.y - styled.y);
  const [nearest] = known.toSorted((one, other) => distance(one.styled) - distance(other.styled));
  if (!nearest) return styled;
  const edges = known.flatMap(({ anchored, styled: there }) => [
    [there.x, anchored.x] as const,
    [there.x + there.width, anchored.x + anchored.width] as const,
  ]);
  const x = edgeHere(styled.x, edges);
  return {
    x,
    width: edgeHere(styled.x + styled.width, edges) - x,
    y: styled.y + nearest.anchored.y - nearest.styled.y,
    height: styled.height,
  };
}

/** Edges lie between others as they did there. */
function edgeHere(at: number, known: readonly (readonly [there: number, here: number])[]): number {
  const edges = [[0, 0] as const, ...known].toSorted(([one], [other]) => one - other);
  const next = edges.findIndex(([there]) => there > at);
  if (next < 0) {
    const [there, here] = edges.at(-1)!;
    return there > 0 ? (at * here) / there : at;
  }
  const [[from, start], [to, end]] = [edges[Math.max(0, next - 1)]!, edges[next]!];
  return to > from ? start + ((at - from) * (end - start)) / (to - from) : start;
}

/** Members count in the group's own units. */
function membersOf(group: XmlNode, box: Box): readonly OlderShape[] {
  const [left = 0, top = 0] = numbersIn(attr(group, 'coordorigin'));
  const [width = 1000, height = 1000] = numbersIn(attr(group, 'coordsize'));
  const [across, down] = [box.width / width, box.height / height];
  return childElements(group).flatMap(member => {
    const style = styleOf(member);
    const place = ['left', 'top', 'width', 'height'].map(name => Number.parseFloat(style.get(name) ?? ''));
    const [x, y, wide, high] = place as [number, number, number, number];
    if (!place.every(Number.isFinite)) return [];
    const own = {
      x: box.x + (x - left) * across,
      y: box.y + (y - top) * down,
      width: wide * across,
      height: high * down,
    };
    return member.name === 'group' ? membersOf(member, own) : [{ shape: member, box: own }];
  });
}

const numbersIn = (text: string): readonly number[] => (text ? text.split(',').map(Number) : []);

const styleOf = (shape: XmlNode): ReadonlyMap<string, string> =>
  new Map(
    attr(shape, 'style')
      .split(';')
      .map(each => {
        const [name = '', value = ''] = each.split(':');
        return [name.trim().toLowerCase(), value.trim()] as const;
      }),
  );

/** Groups tell their place in points alone. */
function styledBox(shape: XmlNode): Box | undefined {
  const style = styleOf(shape);
  const points = ['margin-left', 'margin-top', 'width', 'height'].map(name => {
    const value = style.get(name) ?? '';
    return value.endsWith('pt') ? Number.parseFloat(value) : Number.NaN;
  });
  const [x, y, width, height] = points as [number, number, number, number];
  return points.every(Number.isFinite) ? { x, y, width, height } : undefined;
}
