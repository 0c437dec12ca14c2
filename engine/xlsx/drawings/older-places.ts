// Where the shapes of an older drawing lie, also those in groups.
import { attr, child, childElements, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Box } from '#types/scene.ts';
import { edgesIn } from '#xlsx/read/note-shapes.ts';
import { edgesBox } from './note-boxes.ts';
import type { ObjectsOptions } from './sheet-objects.ts';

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

/** Groups don't name cells. Where rows are higher here than they were there, the nearest shape that does tells by how much. */
function settled(styled: Box, known: readonly { readonly anchored: Box; readonly styled: Box }[]): Box {
  const distance = (other: Box) => Math.abs(other.y - styled.y);
  const [nearest] = known.toSorted((one, other) => distance(one.styled) - distance(other.styled));
  if (!nearest) return styled;
  return {
    ...styled,
    x: styled.x + nearest.anchored.x - nearest.styled.x,
    y: styled.y + nearest.anchored.y - nearest.styled.y,
  };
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
