// Gives a shape another outline: a preset with its adjustments, or paths of its own.

import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { readPathMarks } from '#drawing/geometry/path-marks.ts';
import { presetShape } from '#drawing/geometry/preset-shapes.ts';
import type { Point } from '#drawing/outlines/outline.ts';
import { dropLineSketch } from '#drawing/sketch/line-sketch.ts';
import { parsePathData } from '#drawing/svg/path-data.ts';

/** Gives a shape a preset outline. A name that there isn't changes nothing. */
export function writePreset(properties: LosslessNode, preset: string): void {
  if (presetShape(preset) === undefined) return;
  setChild(properties, create('a:prstGeom', { prst: preset }, [create('a:avLst')]));
  dropLineSketch(properties);
}

/** Sets the adjust values of a shape's preset: those not named go back to what the preset has. */
export function writeAdjustments(
  properties: LosslessNode,
  adjustments: Readonly<Record<string, number>> | null,
): void {
  const geometry = first(properties, 'prstGeom');
  if (geometry === undefined) return;
  const edited = Object.entries(adjustments ?? {}).filter(
    ([name, value]) => name.trim() !== '' && Number.isFinite(value),
  );
  const defaults = edited.length > 0 ? defaultAdjustments(attribute(geometry, 'prst') ?? '') : [];
  const guides = [...new Map([...defaults, ...edited])].map(([name, value]) =>
    create('a:gd', { name, fmla: `val ${Math.round(value)}` }),
  );
  setChild(geometry, create('a:avLst', {}, guides));
}

/** A preset's adjust values as the preset has them. */
function defaultAdjustments(preset: string): readonly (readonly [string, number])[] {
  const values = presetShape(preset)?.av ?? [];
  return values.flatMap(([name, formula]) => {
    const value = /^val (-?\d+)$/.exec(formula)?.[1];
    return value === undefined ? [] : [[name, Number(value)] as const];
  });
}

/** Paths are written in thousandths of a thousandth of the shape's box. */
const units = 1_000_000;

/** Gives a shape paths of its own in a box of 1 by 1; without any it becomes a rectangle. */
export function writePaths(properties: LosslessNode, paths: readonly string[] | null): void {
  if (!paths?.length) {
    writePreset(properties, 'rect');
    return;
  }
  const written = paths.map(pathElement).filter(path => path !== undefined);
  if (written.length === 0) return;
  const empty = ['a:avLst', 'a:gdLst', 'a:ahLst', 'a:cxnLst'].map(name => create(name));
  const box = create('a:rect', { l: 0, t: 0, r: 'r', b: 'b' });
  setChild(properties, create('a:custGeom', {}, [...empty, box, create('a:pathLst', {}, written)]));
  dropLineSketch(properties);
}

const commands: Readonly<Record<string, readonly [name: string, points: number]>> = {
  M: ['a:moveTo', 1],
  L: ['a:lnTo', 1],
  C: ['a:cubicBezTo', 3],
  Q: ['a:quadBezTo', 2],
  Z: ['a:close', 0],
};

/** What the short forms of other writers come to: further points behind a letter, arcs, and lines along one axis. */
function longHand(data: string): string {
  const pair = ({ x, y }: Point) => `${x} ${y}`;
  return parsePathData(data)
    .map(({ start, segments, closed }) => {
      const drawn = segments.map(each =>
        each.kind === 'line' ? `L ${pair(each.to)}` : `C ${pair(each.c1)} ${pair(each.c2)} ${pair(each.to)}`,
      );
      return [`M ${pair(start)}`, ...drawn, ...(closed ? ['Z'] : [])].join(' ');
    })
    .join(' ');
}

/** Whether each letter has as many points as it is written with. */
const isLongHand = (data: string): boolean =>
  [...data.matchAll(/([A-Za-z])([^A-Za-z]*)/g)].every(
    ([, letter = '', text = '']) => numbersIn(text).length === (commands[letter]?.[1] ?? -1) * 2,
  );

const numbersIn = (text: string) => (text.match(/-?(?:\d*\.)?\d+(?:e[+-]?\d+)?/gi) ?? []).map(Number);

/** Whether a path leads anywhere. */
export const isReadablePath = (path: string): boolean => pathElement(path) !== undefined;

/** One path with the marks in front that say how it is painted; nothing for one that can't be read. */
function pathElement(path: string): LosslessNode | undefined {
  const { fill, stroke, data: given } = readPathMarks(path);
  const data = isLongHand(given) ? given : longHand(given);
  const written: LosslessNode[] = [];
  for (const [, letter = '', text = ''] of data.matchAll(/([A-Za-z])([^A-Za-z]*)/g)) {
    const [name, count] = commands[letter] ?? [];
    const numbers = numbersIn(text);
    if (name === undefined || numbers.length < count! * 2) return undefined;
    const points = Array.from({ length: count! }, (_, index) =>
      create('a:pt', {
        x: Math.round(numbers[index * 2]! * units),
        y: Math.round(numbers[index * 2 + 1]! * units),
      }),
    );
    written.push(create(name, {}, points));
  }
  if (written.length === 0) return undefined;
  return create(
    'a:path',
    { w: units, h: units, ...(fill !== 'norm' && { fill }), ...(!stroke && { stroke: 0 }) },
    written,
  );
}
