// What shapes in the older markup are called: their ids are their names, unless a program has only counted them.

import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

export interface OlderShape {
  readonly picture: LosslessNode;
  readonly shape: LosslessNode;
}

export function olderName(shape: OlderShape['shape']): string {
  const id = attribute(shape, 'id')?.replaceAll('_x0020_', ' ') || 'Shape';
  return id.replace(/^_x0000_[a-z]+/, 'Shape ');
}

/** What stands beside the shape, such as an embedded object, goes on referring to it. */
export function renameOlder({ picture, shape }: OlderShape, name: string): void {
  const id = attribute(shape, 'id');
  for (const each of elements(picture))
    for (const reference of ['ShapeID', 'shapeid'])
      if (id && attribute(each, reference) === id) setAttribute(each, reference, name);
  setAttribute(shape, 'id', name);
}
