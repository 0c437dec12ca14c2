// What a layout does by itself once somebody has resized a shape.
import { attr } from '#core/xml/node.ts';
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';

/**
 * Whether the neighbors of a shape, named by its id in the drawing, move aside when it grows. In lines and hierarchies
 * they do; elsewhere a larger shape covers them.
 */
export function neighborsMoveAside(root: PresentationNode, shape: string): boolean {
  const place = [...withDescendants(root)].find(({ stored }) => stored && attr(stored, 'modelId') === shape);
  let holder = place?.parent;
  while (holder?.algorithm === 'composite') holder = holder.parent;
  return holder !== undefined && ['lin', 'hierRoot', 'hierChild'].includes(holder.algorithm);
}
