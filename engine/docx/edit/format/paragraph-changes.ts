// Changes of how paragraphs are set, as they are written into paragraph properties.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, prefixed } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, withoutPrefix } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import type { Alignment } from '#docx/model/new-content.ts';
import type { TabStop } from '#docx/model/paragraph.ts';
import { storedColor } from './named-color.ts';

/** Writes into a paragraph's `pPr`. */
export type ParagraphChange = (properties: LosslessNode, prefix: string) => void;

type Attributes = Readonly<Record<string, string | number>>;

/** Sets a property with exactly these attributes; `null` takes it away. */
export const paragraphProperty =
  (name: string, attributes: Attributes | null): ParagraphChange =>
  (properties, prefix) =>
    setProperty(properties, `${prefix}:${name}`, attributes && prefixed(attributes, prefix));

/** Changes some attributes of a property and keeps the others; `null` drops one. */
const paragraphAttributes =
  (name: string, changes: Readonly<Record<string, string | number | null>>): ParagraphChange =>
  (properties, prefix) => {
    const old = first(properties, name);
    const kept = (old ? attributeEntries(old) : []).filter(([key]) => !(withoutPrefix(key) in changes));
    const set = Object.entries(changes).filter(([, value]) => value !== null) as [string, string | number][];
    const all = Object.fromEntries([...kept, ...set.map(([key, value]) => [`${prefix}:${key}`, value])]);
    setProperty(properties, `${prefix}:${name}`, Object.keys(all).length > 0 ? all : null);
  };

export const alignment = (value: Alignment): ParagraphChange => paragraphProperty('jc', { val: value });

const twips = (points: number) => Math.round(points * 20);

/** In points; a hanging first line is negative. Older names for the sides win over newer ones, so both are set. */
export const indents = (change: {
  readonly left?: number;
  readonly right?: number;
  readonly firstLine?: number;
}): ParagraphChange =>
  paragraphAttributes('ind', {
    ...(change.left !== undefined && { left: twips(change.left), start: null, leftChars: null }),
    ...(change.right !== undefined && { right: twips(change.right), end: null, rightChars: null }),
    ...(change.firstLine !== undefined && {
      firstLine: change.firstLine >= 0 ? twips(change.firstLine) : null,
      hanging: change.firstLine < 0 ? twips(-change.firstLine) : null,
      firstLineChars: null,
      hangingChars: null,
    }),
  });

/** A number of lines. */
export const lineSpacing = (lines: number): ParagraphChange =>
  paragraphAttributes('spacing', { line: Math.round(lines * 240), lineRule: 'auto' });

/** A height in points that each line has, or has at least. */
export const exactLines = (points: number, isExact: boolean): ParagraphChange =>
  paragraphAttributes('spacing', { line: twips(points), lineRule: isExact ? 'exact' : 'atLeast' });

/** Room above and below, in points. */
export const spacing = (change: { readonly before?: number; readonly after?: number }): ParagraphChange =>
  paragraphAttributes('spacing', {
    ...(change.before !== undefined && {
      before: twips(change.before),
      beforeAutospacing: null,
      beforeLines: null,
    }),
    ...(change.after !== undefined && {
      after: twips(change.after),
      afterAutospacing: null,
      afterLines: null,
    }),
  });

export const paragraphSwitch = (name: string, on: boolean): ParagraphChange =>
  paragraphProperty(name, on ? {} : { val: 0 });

const EDGES = ['top', 'left', 'bottom', 'right', 'between'] as const;
export type ParagraphEdge = (typeof EDGES)[number];

export interface EdgeLine {
  /** Such as `single`, `double` or `dashed`. */
  readonly style: string;
  /** In points. */
  readonly width: number;
  /** `#rrggbb` or `auto`. */
  readonly color: string;
}

export const usualLine: EdgeLine = { style: 'single', width: 0.5, color: 'auto' };

/** Draws lines around paragraphs, or with `null` takes them away; edges that aren't named stay as they are. */
export const paragraphBorders =
  (edges: { readonly [edge in ParagraphEdge]?: EdgeLine | null }): ParagraphChange =>
  (properties, prefix) => {
    const old = first(properties, 'pBdr');
    const written = EDGES.flatMap(edge => {
      const kept = first(old, edge);
      const line = edges[edge];
      if (line === undefined) return kept ? [cloneTree(kept)] : [];
      // A line that the paragraph doesn't have itself comes from its style, and has to be denied.
      if (line === null) return kept ? [] : [create(`${prefix}:${edge}`, prefixed({ val: 'nil' }, prefix))];
      const { style, width, color } = line;
      const space = edge === 'left' || edge === 'right' ? 4 : 1;
      const { shown, theme } = storedColor(color);
      const says = { val: style, sz: Math.round(width * 8), space, color: shown, ...theme };
      return [create(`${prefix}:${edge}`, prefixed(says, prefix))];
    });
    setProperty(properties, `${prefix}:pBdr`, written.length > 0 ? {} : null);
    if (written.length > 0) opened(first(properties, 'pBdr')!).children = written;
  };

/** Exactly these tab stops; those of the style that aren't among them are cleared. */
export const tabStops =
  (stops: readonly TabStop[], inherited: readonly number[]): ParagraphChange =>
  (properties, prefix) => {
    const kept = new Set(stops.map(stop => twips(stop.position)));
    const gone = inherited.map(twips).filter(position => !kept.has(position));
    const tabs = [
      ...gone.map(pos => ({ val: 'clear', pos })),
      ...stops.map(({ position, alignment, leader }) => ({
        val: alignment,
        ...(leader && { leader }),
        pos: twips(position),
      })),
    ].sort((one, other) => one.pos - other.pos);
    setProperty(properties, `${prefix}:tabs`, tabs.length > 0 ? {} : null);
    if (tabs.length > 0)
      opened(first(properties, 'tabs')!).children = tabs.map(tab =>
        create(`${prefix}:tab`, prefixed(tab, prefix)),
      );
  };
