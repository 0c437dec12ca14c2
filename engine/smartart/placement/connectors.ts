// Runs connectors between the shapes that they join, once all of those are placed.
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';
import { isItem } from '#smartart/model/read-model.ts';
import type { Box } from './constraints.ts';
import { boundsOf, type Pass } from './pass.ts';

/** A connector as a lying box that is turned around its center. */
export interface Connector extends Box {
  /** In degrees, clockwise. */
  readonly turn: number;
  readonly isLine: boolean;
  /** Its corners from the box's upper left one, where it isn't straight. */
  readonly corners?: readonly { readonly x: number; readonly y: number }[];
}

/** The connectors of a placed diagram. One whose ends aren't there is left out. */
export function connectorsOf(root: PresentationNode, pass: Pass): Map<PresentationNode, Connector> {
  const nodes = [...withDescendants(root)];
  const drawn = nodes.filter(each => each.algorithm !== 'conn' && each.shape && pass.placed.has(each));
  const byPoint = Map.groupBy(drawn, each => each.point);
  const found = new Map<PresentationNode, Connector>();
  for (const node of nodes) {
    if (node.algorithm !== 'conn') continue;
    const corners = pass.elbows.get(node);
    if (corners) {
      found.set(node, elbowOf(corners));
      continue;
    }
    const [from, to] = endsOf(node);
    const end = (point: typeof from, name: string | undefined) => {
      const shapes = (point && byPoint.get(point)) ?? [];
      return shapes.find(each => each.name === name) ?? shapes[0];
    };
    const source = end(from, node.parameters.srcNode);
    const target = end(to, node.parameters.dstNode);
    const connector = source && target && join(node, source, target, pass);
    if (connector) found.set(node, connector);
  }
  return found;
}

function elbowOf(corners: readonly { readonly x: number; readonly y: number }[]): Connector {
  const box = boundsOf(corners.map(corner => ({ ...corner, w: 0, h: 0 })));
  const inside = corners.map(({ x, y }) => ({ x: x - box.x, y: y - box.y }));
  return { ...box, turn: 0, isLine: true, corners: inside };
}

/** A transition to an item comes from its parent; one after an item leads to the next, and from the last to the first. */
function endsOf({ point }: PresentationNode) {
  const { item } = point;
  if (point.type === 'parTrans') return [item?.parent, item] as const;
  const items = item?.parent?.line.filter(isItem) ?? [];
  const next = item && items[(items.indexOf(item) + 1) % items.length];
  return [item, next === item ? undefined : next] as const;
}

function join(
  node: PresentationNode,
  source: PresentationNode,
  target: PresentationNode,
  { placed, values }: Pass,
): Connector | undefined {
  const [from, to] = [placed.get(source)!, placed.get(target)!];
  const [start, end] = [centerOf(from), centerOf(to)];
  const [dx, dy] = [end.x - start.x, end.y - start.y];
  const whole = Math.hypot(dx, dy);
  if (whole === 0) return undefined;
  const [leaves, arrives] = [reach(source, from, dx, dy), reach(target, to, dx, dy)];
  const distance = whole - leaves - arrives;
  if (distance <= 0) return undefined;
  const isLine = node.parameters.dim === '1D';
  values.set(node, 'connDist', distance);
  // One that keeps no room free in its line is as long as it can be.
  values.apply(node, { w: values.get(node, 'w') || distance, h: values.get(node, 'h') || distance });
  const pad = (type: string) => Math.min(distance / 3, Math.max(0, values.get(node, type) ?? 0));
  const [before, after] = [pad('begPad'), pad('endPad')];
  const w = distance - before - after;
  const h = isLine ? 0 : values.get(node, 'h') || w;
  const middle = (leaves + before + w / 2) / whole;
  const turn = (Math.atan2(dy, dx) * 180) / Math.PI;
  return { x: start.x + dx * middle - w / 2, y: start.y + dy * middle - h / 2, w, h, turn, isLine };
}

const centerOf = (box: Box) => ({ x: box.x + box.w / 2, y: box.y + box.h / 2 });

/** How far a shape reaches from its center in a direction. */
function reach(node: PresentationNode, { w, h }: Box, dx: number, dy: number): number {
  const whole = Math.hypot(dx, dy);
  const [x, y] = [Math.abs(dx / whole) / (w / 2), Math.abs(dy / whole) / (h / 2)];
  return 1 / (node.shape?.attributes.type === 'ellipse' ? Math.hypot(x, y) : Math.max(x, y));
}
