// Writes the cell formats that edits made into the stylesheet: each is its stored format with the changed parts as new
// entries; what the stylesheet held stays as it was.

import { builtInFormatCode, builtInFormatId } from '#formats/locale/built-in-formats.ts';
import type { Formats } from '#xlsx/model/formats.ts';
import type { BorderLine, CellStyleLink, ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import {
  cloneRaw,
  elementChildren,
  ensureChild,
  localName,
  type RawElement,
  rawChild,
  rawElement,
  sameNamespace,
  setChildren,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { parseFragment } from '#xlsx/raw-xml/parse.ts';
import { borderOrder, cellFormatOrder, stylesheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import { writeCheckbox } from './cell-controls.ts';
import { type FormatUsage, FreePlaces } from './free-places.ts';
import { stylesPart } from './styles-part.ts';
import type { WorkbookParts } from './workbook-parts.ts';

/** As programs write them: the schema allows any order. */
const fontOrder = [
  'b',
  'i',
  'strike',
  'condense',
  'extend',
  'outline',
  'shadow',
  'u',
  'vertAlign',
  'sz',
  'color',
  'name',
  'family',
  'charset',
  'scheme',
];
const firstOwnNumberFormat = 164;

/**
 * The first entries of the lists, as readers take them to be where a list is missing or too short. The second fill is
 * always this pattern, whatever stands there.
 */
const usualEntries: Readonly<Record<string, readonly string[]>> = {
  fonts: ['<font><sz val="11"/><name val="Calibri"/><family val="2"/><scheme val="minor"/></font>'],
  fills: ['none', 'gray125'].map(kind => `<fill><patternFill patternType="${kind}"/></fill>`),
  borders: ['<border><left/><right/><top/><bottom/><diagonal/></border>'],
  cellStyleXfs: ['<xf numFmtId="0" fontId="0" fillId="0" borderId="0"/>'],
  cellXfs: ['<xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/>'],
};

/** What formats name by number, and the flags that tell whether a style includes it. */
const definedParts = {
  numFmtId: 'applyNumberFormat',
  fontId: 'applyFont',
  fillId: 'applyFill',
  borderId: 'applyBorder',
} as const;

const includedFlags = {
  numberFormat: 'applyNumberFormat',
  font: 'applyFont',
  fill: 'applyFill',
  border: 'applyBorder',
  alignment: 'applyAlignment',
  protection: 'applyProtection',
} as const;

/** Gives the places of formats in the file: stored ones keep theirs, new ones are added when first asked for. */
export class FormatWriter {
  readonly #parts: WorkbookParts;
  readonly #workbookPart: string;
  readonly #formats: Formats;
  readonly #usage: () => FormatUsage | undefined;
  readonly #indexes = new Map<number, number>();
  #stylesheet: Stylesheet | undefined;

  /** `usage` is asked once something new is written; without it, nothing that the stylesheet held gives way. */
  constructor(
    parts: WorkbookParts,
    workbookPart: string,
    formats: Formats,
    usage: () => FormatUsage | undefined = () => undefined,
  ) {
    this.#parts = parts;
    this.#workbookPart = workbookPart;
    this.#formats = formats;
    this.#usage = usage;
  }

  /** Has a format keep the place that an earlier save gave it, if that can be. */
  keep(format: number, index: number): boolean {
    const known = format < this.#formats.storedCount ? format : this.#indexes.get(format);
    if (known !== undefined) return known === index;
    const made = this.#formats.madeFrom(format);
    if (!made) return index === 0;
    const isKept = this.#sheet().addAt(made.base, made.patch, index);
    if (isKept) this.#indexes.set(format, index);
    return isKept;
  }

  /** Takes away what is unused at the ends of the lists, where the stylesheet was written at all. */
  finish(): void {
    this.#stylesheet?.cut();
  }

  index(format: number): number {
    if (format < this.#formats.storedCount) return format;
    let index = this.#indexes.get(format);
    if (index === undefined) {
      const made = this.#formats.madeFrom(format);
      // A file may name a format that it doesn't have: such cells look like the first one.
      index = made ? this.#sheet().add(made.base, made.patch) : 0;
      this.#indexes.set(format, index);
    }
    return index;
  }

  /** Adds the cell style that a patch follows, made of what the patch says. */
  define(patch: StylePatch): void {
    this.#sheet().format(0, patch);
  }

  /** The cell style takes the look of a format, with all stored formats that follow it. */
  redefine(xfId: number, format: number): void {
    const made = this.#formats.madeFrom(format);
    this.#sheet().redefine(xfId, made ? this.#sheet().format(made.base, made.patch) : format);
  }

  /** The cell style looks as the patch says beside what it was, and includes these parts, with all that follow it. */
  changeStyle(xfId: number, patch: StylePatch, includes: CellStyleLink['defines']): void {
    this.#sheet().changeStyle(xfId, patch, includes);
  }

  renameStyle(xfId: number, name: string): void {
    this.#sheet().renameStyle(xfId, name);
  }

  /** Its cells follow the first style from then on, and look as they do. */
  removeStyle(xfId: number): void {
    this.#sheet().removeStyle(xfId);
  }

  #sheet(): Stylesheet {
    if (!this.#stylesheet) {
      const { root } = this.#parts.tree(stylesPart(this.#parts, this.#workbookPart));
      const usage = this.#usage();
      this.#stylesheet = new Stylesheet(
        root,
        (xf, on) => writeCheckbox(this.#parts, this.#workbookPart, xf, on),
        usage && new FreePlaces(root, usage),
      );
    }
    return this.#stylesheet;
  }
}

/** A child as it is written; nothing where there is none. */
function markupOf(parent: RawElement, name: string): string | undefined {
  const child = rawChild(parent, name);
  return child && serializeRawElement(child);
}

/** The entries of a list as readers count them: of alternatives, the one for everybody. */
export function entriesOf(list: RawElement): RawElement[] {
  return elementChildren(list).flatMap(entry =>
    localName(entry.name) === 'AlternateContent' ? elementChildren(rawChild(entry, 'Fallback')) : [entry],
  );
}

class Stylesheet {
  readonly #root: RawElement;
  readonly #checkbox: (xf: RawElement, on: boolean) => void;
  /** The entries of each list by their markup. */
  readonly #places = new Map<RawElement, Map<string, number>>();
  readonly #free: FreePlaces | undefined;

  constructor(
    root: RawElement,
    checkbox: (xf: RawElement, on: boolean) => void,
    free: FreePlaces | undefined,
  ) {
    this.#root = root;
    this.#checkbox = checkbox;
    this.#free = free;
  }

  cut(): void {
    this.#free?.cut();
  }

  /** Whether the new format can have that very place among the cell formats. */
  addAt(base: number, patch: StylePatch, index: number): boolean {
    const list = this.#list('cellXfs');
    const entry = this.format(base, patch);
    const text = serializeRawElement(entry);
    const stored = entriesOf(list)[index];
    if (stored && serializeRawElement(stored) === text) {
      this.#free?.use('cellXfs', index);
      return true;
    }
    const isEnd = index === entriesOf(list).length;
    if (!isEnd && !this.#free?.isFree('cellXfs', index)) return false;
    this.#put(list, entry, text, index);
    return true;
  }

  /** The place of a new format among the cell formats. */
  add(base: number, patch: StylePatch): number {
    return this.#place(this.#list('cellXfs'), this.format(base, patch));
  }

  /** A stored cell format with the changed parts; what it refers to is in the lists then. */
  format(base: number, patch: StylePatch): RawElement {
    // The cell formats refer to the first entries of all other lists.
    for (const name of Object.keys(usualEntries)) this.#list(name);
    const entries = entriesOf(this.#list('cellXfs'));
    return this.#patched(entries[base] ?? entries[0], patch);
  }

  #patched(stored: RawElement | undefined, patch: StylePatch): RawElement {
    const xf = stored
      ? cloneRaw(stored)
      : this.#element('xf', { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 });
    const apply = (attribute: string, id: number, flag: string) => {
      xf.attrs.set(attribute, String(id));
      xf.attrs.set(flag, '1');
    };
    if (patch.numberFormat !== undefined) {
      const id = this.#numberFormat(patch.numberFormat, patch.numberFormatBuiltin);
      apply('numFmtId', id, 'applyNumberFormat');
    }
    if (patch.font) apply('fontId', this.#font(Number(xf.attrs.get('fontId') ?? 0), patch.font), 'applyFont');
    if ('fill' in patch || patch.pattern || patch.gradient) apply('fillId', this.#fill(patch), 'applyFill');
    if (patch.borders) {
      apply('borderId', this.#border(Number(xf.attrs.get('borderId') ?? 0), patch.borders), 'applyBorder');
    }
    this.#alignment(xf, patch);
    if (patch.protection) {
      const element = ensureChild(xf, 'protection', cellFormatOrder);
      const { locked, hidden } = patch.protection;
      if (locked !== undefined) element.attrs.set('locked', locked ? '1' : '0');
      if (hidden !== undefined) element.attrs.set('hidden', hidden ? '1' : '0');
      xf.attrs.set('applyProtection', '1');
    }
    if (patch.cellStyle) xf.attrs.set('xfId', this.#namedStyle(patch.cellStyle, xf));
    if (patch.checkbox !== undefined) this.#checkbox(xf, patch.checkbox);
    for (const flag of ['quotePrefix', 'pivotButton'] as const) {
      if (patch[flag] === true) xf.attrs.set(flag, '1');
      else if (patch[flag] === false) xf.attrs.delete(flag);
    }
    return xf;
  }

  changeStyle(xfId: number, patch: StylePatch, includes: CellStyleLink['defines']): void {
    const style = entriesOf(this.#list('cellStyleXfs'))[xfId];
    if (!style) return;
    this.redefine(xfId, this.#patched(style, patch), ['alignment', 'protection']);
    for (const [part, flag] of Object.entries(includedFlags)) {
      if (includes[part as keyof typeof includedFlags]) style.attrs.delete(flag);
      else style.attrs.set(flag, '0');
    }
  }

  renameStyle(xfId: number, name: string): void {
    for (const { attrs } of this.#stylesAt(xfId)) attrs.set('name', name);
  }

  removeStyle(xfId: number): void {
    for (const { attrs } of entriesOf(this.#list('cellXfs')))
      if (Number(attrs.get('xfId') ?? 0) === xfId) attrs.set('xfId', '0');
    const list = this.#namedStyles();
    const gone = new Set(this.#stylesAt(xfId));
    const kept = elementChildren(list).filter(each => !gone.has(each));
    setChildren(list, kept);
    list.attrs.set('count', String(kept.length));
    // Formats are counted by their place: only the last ones can go.
    const formats = this.#list('cellStyleXfs');
    const entries = elementChildren(formats);
    while (entries.length > 1 && this.#stylesAt(entries.length - 1).length === 0) entries.pop();
    setChildren(formats, entries);
    formats.attrs.set('count', String(entries.length));
  }

  /** A file without any has “Normal”. */
  #namedStyles(): RawElement {
    const list = ensureChild(this.#root, 'cellStyles', stylesheetOrder);
    if (elementChildren(list).length > 0) return list;
    setChildren(list, [this.#element('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })]);
    list.attrs.set('count', '1');
    return list;
  }

  #stylesAt(xfId: number): readonly RawElement[] {
    const list = this.#namedStyles();
    return elementChildren(list).filter(({ attrs }) => Number(attrs.get('xfId') ?? 0) === xfId);
  }

  /** What a cell has of its own, other than its style says, stays. `children` are parts of the format itself. */
  redefine(xfId: number, look: RawElement | number, children: readonly string[] = ['alignment']): void {
    const formats = entriesOf(this.#list('cellXfs'));
    const source = typeof look === 'number' ? (formats[look] ?? formats[0]) : look;
    const style = entriesOf(this.#list('cellStyleXfs'))[xfId];
    if (!source || !style) return;
    const following = formats.filter(({ attrs }) => Number(attrs.get('xfId') ?? 0) === xfId);
    for (const [name, flag] of Object.entries(definedParts)) {
      const value = (xf: RawElement) => Number(xf.attrs.get(name) ?? 0);
      const [then, now] = [value(style), value(source)];
      for (const xf of following) {
        if (value(xf) === then) xf.attrs.set(name, String(now));
        else if (name === 'fontId' || name === 'borderId')
          xf.attrs.set(name, String(this.#followed(name, value(xf), then, now)));
      }
      style.attrs.set(name, String(now));
      style.attrs.delete(flag);
    }
    for (const name of children) {
      const child = rawChild(source, name);
      const before = markupOf(style, name);
      for (const xf of [...following, style]) {
        if (markupOf(xf, name) === before) setRawChild(xf, child && cloneRaw(child), name, cellFormatOrder);
      }
    }
    style.attrs.delete('applyAlignment');
  }

  /** A font or border that differs from the style's in some of its parts takes all others from the new one. */
  #followed(kind: 'fontId' | 'borderId', own: number, then: number, now: number): number {
    const [list, order] =
      kind === 'fontId' ? [this.#list('fonts'), fontOrder] : [this.#list('borders'), borderOrder];
    const entries = entriesOf(list);
    const [mine, before, after] = [entries[own], entries[then], entries[now]];
    if (!mine || !before || !after) return own;
    const made = cloneRaw(mine);
    for (const name of order) {
      if (markupOf(mine, name) !== markupOf(before, name)) continue;
      const part = rawChild(after, name);
      setRawChild(made, part && cloneRaw(part), name, order);
    }
    return this.#place(list, made);
  }

  #element(
    name: string,
    attrs: Record<string, string | number | undefined> = {},
    children: RawElement[] = [],
  ) {
    return rawElement(sameNamespace(this.#root, name), attrs, children);
  }

  /** The style's format; one that the file doesn't have yet is made of the first cell's. */
  #namedStyle({ name, builtinId, defines }: CellStyleLink, xf: RawElement): string {
    const list = this.#namedStyles();
    const styles = elementChildren(list);
    const known = styles.find(({ attrs }) =>
      builtinId === undefined || !attrs.has('builtinId')
        ? attrs.get('name')?.toLowerCase() === name.toLowerCase()
        : Number(attrs.get('builtinId')) === builtinId,
    );
    if (known) return known.attrs.get('xfId') ?? '0';
    const value = (attribute: string, isDefined: boolean) =>
      isDefined ? (xf.attrs.get(attribute) ?? '0') : '0';
    const flag = (isDefined: boolean) => (isDefined ? undefined : 0);
    const formats = this.#list('cellStyleXfs');
    // Each style has a format of its own, also where another one looks the same.
    const xfId = entriesOf(formats).length;
    const own = [
      defines.alignment ? rawChild(xf, 'alignment') : undefined,
      defines.protection ? rawChild(xf, 'protection') : undefined,
    ].flatMap(each => (each ? [cloneRaw(each)] : []));
    const attrs = {
      numFmtId: value('numFmtId', defines.numberFormat),
      fontId: value('fontId', defines.font),
      fillId: value('fillId', defines.fill),
      borderId: value('borderId', defines.border),
      applyNumberFormat: flag(defines.numberFormat),
      applyFont: flag(defines.font),
      applyFill: flag(defines.fill),
      applyBorder: flag(defines.border),
      applyAlignment: flag(defines.alignment === true),
      applyProtection: flag(defines.protection === true),
    };
    formats.children.push(this.#element('xf', attrs, own));
    formats.attrs.set('count', String(xfId + 1));
    list.children.push(this.#element('cellStyle', { name, xfId, builtinId }));
    list.attrs.set('count', String(styles.length + 1));
    return String(xfId);
  }

  /** The list with the entries that readers take to be there. */
  #list(name: string): RawElement {
    const list = ensureChild(this.#root, name, stylesheetOrder);
    const usual = usualEntries[name] ?? [];
    const missing = usual.slice(entriesOf(list).length).map(markup => parseFragment(markup));
    for (const entry of missing) {
      list.children.push(this.#element(entry.name, Object.fromEntries(entry.attrs), this.#renamed(entry)));
    }
    if (missing.length > 0) list.attrs.set('count', String(usual.length));
    return list;
  }

  #renamed(entry: RawElement): RawElement[] {
    return elementChildren(entry).map(each =>
      this.#element(each.name, Object.fromEntries(each.attrs), this.#renamed(each)),
    );
  }

  /** The entry's place in its list; an equal one is used again. */
  #place(list: RawElement, entry: RawElement): number {
    let places = this.#places.get(list);
    if (!places) {
      this.#places.set(list, (places = new Map()));
      const entries = entriesOf(list);
      for (let at = entries.length - 1; at >= 0; at--) places.set(serializeRawElement(entries[at]), at);
    }
    const text = serializeRawElement(entry);
    const name = localName(list.name);
    const known = places.get(text);
    if (known !== undefined) {
      this.#free?.use(name, known);
      return known;
    }
    const at = this.#free?.take(name) ?? entriesOf(list).length;
    this.#put(list, entry, text, at);
    return at;
  }

  /** At the end, or in the place of an entry that nothing names. */
  #put(list: RawElement, entry: RawElement, text: string, at: number): void {
    const places = this.#places.get(list);
    const entries = entriesOf(list);
    const old = entries[at];
    if (old) {
      const before = serializeRawElement(old);
      if (places?.get(before) === at) places.delete(before);
      setChildren(list, entries.with(at, entry));
      this.#free?.use(localName(list.name), at);
    } else {
      list.children.push(entry);
      list.attrs.set('count', String(at + 1));
    }
    places?.set(text, at);
  }

  /** A built-in id is of use only where the file gives it no other meaning. */
  #numberFormat(code: string, builtin = builtInFormatId(code)): number {
    const stored = elementChildren(rawChild(this.#root, 'numFmts'));
    const own = stored.find(each => Number(each.attrs.get('numFmtId')) === builtin)?.attrs.get('formatCode');
    const isFree = own === undefined || own === code;
    const isBuiltin = builtin !== undefined && isFree && (builtin > 0 || code === 'General');
    if (isBuiltin && (own === code || code === builtInFormatCode(builtin))) return builtin;
    const list = this.#list('numFmts');
    const entries = elementChildren(list);
    // A region's own code for a built-in format stands beside its id.
    if (isBuiltin) return this.#addNumberFormat(list, builtin, code);
    const known = entries.find(each => each.attrs.get('formatCode') === code);
    if (known) {
      const id = Number(known.attrs.get('numFmtId'));
      this.#free?.use('numFmts', id);
      return id;
    }
    const free = this.#free?.take('numFmts');
    if (free !== undefined) {
      entries.find(each => Number(each.attrs.get('numFmtId')) === free)!.attrs.set('formatCode', code);
      return free;
    }
    const id =
      Math.max(firstOwnNumberFormat - 1, ...entries.map(each => Number(each.attrs.get('numFmtId')))) + 1;
    return this.#addNumberFormat(list, id, code);
  }

  #addNumberFormat(list: RawElement, id: number, code: string): number {
    list.children.push(this.#element('numFmt', { numFmtId: id, formatCode: code }));
    list.attrs.set('count', String(elementChildren(list).length));
    return id;
  }

  #font(base: number, patch: NonNullable<StylePatch['font']>): number {
    const fonts = this.#list('fonts');
    const stored = entriesOf(fonts)[base];
    const font = stored ? cloneRaw(stored) : this.#element('font');
    const set = (name: string, value: string | number | null | undefined) => {
      if (value === undefined) return;
      setRawChild(font, value === null ? undefined : this.#element(name, { val: value }), name, fontOrder);
    };
    const flag = (name: string, on: boolean | undefined) => {
      if (on !== undefined) setRawChild(font, on ? this.#element(name) : undefined, name, fontOrder);
    };
    flag('b', patch.bold);
    flag('i', patch.italic);
    flag('strike', patch.strike);
    set('u', patch.underline);
    set('vertAlign', patch.verticalAlign);
    set('sz', patch.size);
    if (patch.color !== undefined) setRawChild(font, this.#color('color', patch.color), 'color', fontOrder);
    if (patch.family !== undefined) {
      set('name', patch.family);
      for (const name of ['family', 'charset']) setRawChild(font, undefined, name, fontOrder);
    }
    // A font chosen by its name no longer follows the theme.
    set('scheme', patch.family !== undefined && patch.scheme === undefined ? null : patch.scheme);
    return this.#place(fonts, font);
  }

  #color(name: string, choice: ColorChoice): RawElement {
    if (choice === 'automatic') return this.#element(name, { auto: 1 });
    if (typeof choice === 'string') return this.#element(name, { rgb: `FF${choice.slice(1).toUpperCase()}` });
    return this.#element(name, { theme: choice.theme, tint: choice.tint || undefined });
  }

  #fill({ fill, pattern, gradient }: StylePatch): number {
    const fills = this.#list('fills');
    return this.#place(fills, this.#element('fill', {}, [this.#fillContent(fill, pattern, gradient)]));
  }

  #fillContent(
    fill: StylePatch['fill'],
    pattern: StylePatch['pattern'],
    gradient: StylePatch['gradient'],
  ): RawElement {
    if (gradient) {
      const { path, degrees, stops } = gradient;
      const attrs = path ? { type: 'path', ...path } : { degree: degrees };
      return this.#element(
        'gradientFill',
        attrs,
        stops.map(({ position, color }) =>
          this.#element('stop', { position }, [this.#color('color', color)]),
        ),
      );
    }
    if (pattern) {
      return this.#element('patternFill', { patternType: pattern.pattern }, [
        ...(pattern.foreground ? [this.#color('fgColor', pattern.foreground)] : []),
        ...(pattern.background ? [this.#color('bgColor', pattern.background)] : []),
      ]);
    }
    if (!fill || fill === 'automatic') return this.#element('patternFill', { patternType: 'none' });
    return this.#element('patternFill', { patternType: 'solid' }, [
      this.#color('fgColor', fill),
      this.#element('bgColor', { indexed: 64 }),
    ]);
  }

  #border(base: number, patch: NonNullable<StylePatch['borders']>): number {
    const borders = this.#list('borders');
    const stored = entriesOf(borders)[base];
    const border = stored ? cloneRaw(stored) : this.#element('border');
    for (const side of ['left', 'right', 'top', 'bottom', 'diagonal'] as const) {
      const change: { line: BorderLine; color?: ColorChoice } | null | undefined = patch[side];
      if (change === undefined) continue;
      const logical = { left: 'start', right: 'end' }[side as 'left' | 'right'];
      const name = logical && rawChild(border, logical) ? logical : side;
      const element = change
        ? this.#element(name, { style: change.line }, [this.#color('color', change.color ?? 'automatic')])
        : this.#element(name);
      setRawChild(border, element, name, borderOrder);
    }
    for (const name of ['diagonalUp', 'diagonalDown'] as const) {
      if (patch[name] !== undefined) border.attrs.set(name, patch[name] ? '1' : '0');
    }
    return this.#place(borders, border);
  }

  #alignment(xf: RawElement, patch: StylePatch): void {
    const { horizontal, vertical, wrap, shrinkToFit, indent, textRotation, readingOrder, justifyLastLine } =
      patch;
    const turn =
      textRotation === 'stacked'
        ? 255
        : textRotation !== undefined && textRotation < 0
          ? 90 - textRotation
          : textRotation;
    const order = { leftToRight: 1, rightToLeft: 2 };
    const changes = {
      horizontal,
      vertical,
      wrapText: wrap === undefined ? undefined : Number(wrap),
      shrinkToFit: shrinkToFit === undefined ? undefined : Number(shrinkToFit),
      indent,
      textRotation: turn,
      readingOrder: readingOrder === undefined ? undefined : readingOrder === null ? 0 : order[readingOrder],
      justifyLastLine: justifyLastLine === undefined ? undefined : Number(justifyLastLine),
    };
    const given = Object.entries(changes).filter(([, value]) => value !== undefined);
    if (given.length === 0) return;
    const element = ensureChild(xf, 'alignment', cellFormatOrder);
    for (const [name, value] of given) element.attrs.set(name, String(value));
    xf.attrs.set('applyAlignment', '1');
  }
}
