// Changes of how text looks, as they are written into run properties.

import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { prefixed, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { localName, withoutPrefix } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { storedColor } from './named-color.ts';
import type { RunChange } from './run-change.ts';
import { withoutTextFill } from './text-effects.ts';

type Attributes = Readonly<Record<string, string | number>>;

const off: Attributes = { val: 0 };
const on: Attributes = {};

/** Sets a property with these attributes, both without prefix; `null` takes it away. */
export const runProperty =
  (name: string, attributes: Attributes | null): RunChange =>
  (properties, { prefix }) =>
    setProperty(properties, `${prefix}:${name}`, attributes && prefixed(attributes, prefix));

export const allOf =
  (...changes: readonly RunChange[]): RunChange =>
  (properties, context) => {
    for (const change of changes) change(properties, context);
  };

/** A switch says no only where the styles say yes. */
export const runSwitch =
  (name: string, isOn: boolean): RunChange =>
  (properties, context) => {
    const says = isOn === context.inherits(name) ? null : isOn ? on : off;
    runProperty(name, says)(properties, context);
  };

export const bold = (on: boolean): RunChange => allOf(runSwitch('b', on), runSwitch('bCs', on));
export const italic = (on: boolean): RunChange => allOf(runSwitch('i', on), runSwitch('iCs', on));

/** Keeps the font that East Asian text has; with one of theirs, only that text changes. */
export const fontFamily =
  (family: string): RunChange =>
  (properties, { prefix, usesFont }) => {
    usesFont?.(family);
    const old = first(properties, 'rFonts');
    const kept = (old ? attributeEntries(old) : []).filter(([name]) =>
      /^(?:eastAsia|eastAsiaTheme|hint)$/.test(withoutPrefix(name)),
    );
    const named = { [`${prefix}:ascii`]: family, [`${prefix}:hAnsi`]: family, [`${prefix}:cs`]: family };
    setProperty(properties, `${prefix}:rFonts`, { ...named, ...Object.fromEntries(kept) });
  };

/** In points. */
export const fontSize = (size: number): RunChange => {
  const val = Math.round(size * 2);
  return allOf(runProperty('sz', { val }), runProperty('szCs', { val }));
};

/** A color as `#rrggbb`, `auto`, or one of the theme with what it looks like now: `accent1:99:#rrggbb`. */
export const textColor = (color: string): RunChange => allOf(colorProperty(color), withoutTextFill);

function colorProperty(color: string): RunChange {
  const { shown, theme } = storedColor(color);
  return runProperty('color', { val: shown, ...theme });
}

export const underline = (kind: string | undefined): RunChange =>
  kind === undefined
    ? (properties, context) =>
        runProperty('u', context.inherits('u') ? { val: 'none' } : null)(properties, context)
    : runProperty('u', { val: kind });

/** The underline's own color, written as that of text; nothing leaves it the text's. */
export const underlineColor =
  (color: string | undefined): RunChange =>
  (properties, context) => {
    const kind = attribute(first(properties, 'u'), 'val') ?? 'single';
    const { shown, theme } = color ? storedColor(color) : {};
    runProperty('u', { val: kind, ...(shown && { color: shown }), ...theme })(properties, context);
  };

/** How wide letters are, in percent of their own width. */
export const letterScale = (percent: number): RunChange =>
  runProperty('w', percent === 100 ? null : { val: Math.round(percent) });

/** Points between letters; negative ones bring them nearer. */
export const letterSpacing = (points: number): RunChange =>
  runProperty('spacing', points === 0 ? null : { val: Math.round(points * 20) });

/** Points by which text is raised; negative ones lower it. */
export const raised = (points: number): RunChange =>
  runProperty('position', points === 0 ? null : { val: Math.round(points * 2) });

/** Pairs of letters such as AV stand nearer to each other, in every size. */
export const kerning = (on: boolean): RunChange => runProperty('kern', on ? { val: 2 } : { val: 0 });

/** A name such as `yellow`; nothing takes the marker off. */
export const highlight = (color: string | undefined): RunChange =>
  runProperty('highlight', color === undefined ? null : { val: color });

export const verticalAlign = (align: 'superscript' | 'subscript' | undefined): RunChange =>
  runProperty('vertAlign', align === undefined ? null : { val: align });

export const characterStyle = (id: string | undefined): RunChange =>
  runProperty('rStyle', id === undefined ? null : { val: id });

/** The language in which the text is checked; those of East Asian and right-to-left text stay. */
export const textLanguage =
  (tag: string): RunChange =>
  (properties, { prefix }) => {
    const old = first(properties, 'lang');
    const kept = (old ? attributeEntries(old) : []).filter(([name]) => withoutPrefix(name) !== 'val');
    setProperty(properties, `${prefix}:lang`, { [`${prefix}:val`]: tag, ...Object.fromEntries(kept) });
  };

/** What stays when formatting is cleared: languages, and what says how the text is to be read. */
const KEPT = new Set(['lang', 'rtl', 'cs', 'noProof', 'ins', 'del', 'moveFrom', 'moveTo', 'rPrChange']);

export const clearedLook: RunChange = properties => {
  for (const each of elements(properties)) if (!KEPT.has(localName(each))) remove(properties, each);
};
