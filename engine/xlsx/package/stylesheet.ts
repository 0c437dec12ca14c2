// The stylesheet of a workbook as new formats of cells and changed cell styles are written into it.
import { builtInFormatCode, builtInFormatId } from '#formats/locale/built-in-formats.ts';
import type { BorderLine, CellStyleLink, ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import {
  cloneRaw,
  elementChildren,
  ensureChild,
  type RawElement,
  rawChild,
  setChildren,
  setRawChild,
} from '#xlsx/raw-xml/element.ts';
import { borderOrder, cellFormatOrder, stylesheetOrder } from '#xlsx/raw-xml/schema-order.ts';
import { serializeRawElement } from '#xlsx/raw-xml/write.ts';
import { alignmentAttributes, colorElement, paintElement } from './look-markup.ts';
import { entriesOf, type StyleLists } from './style-lists.ts';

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

/** A child as it is written; nothing where there is none. */
function markupOf(parent: RawElement, name: string): string | undefined {
  const child = rawChild(parent, name);
  return child && serializeRawElement(child);
}

/** What is written into a stylesheet: formats of cells with all that they refer to, and cell styles. */
export class Stylesheet {
  readonly #lists: StyleLists;
  readonly #checkbox: (xf: RawElement, on: boolean) => void;

  constructor(lists: StyleLists, checkbox: (xf: RawElement, on: boolean) => void) {
    this.#lists = lists;
    this.#checkbox = checkbox;
  }

  cut(): void {
    this.#lists.free?.cut();
  }

  /** Whether the new format can have that very place among the cell formats. */
  addAt(base: number, patch: StylePatch, index: number): boolean {
    return this.#lists.placeAt(this.#lists.list('cellXfs'), this.format(base, patch), index);
  }

  /** The place of a new format among the cell formats. */
  add(base: number, patch: StylePatch): number {
    return this.#lists.place(this.#lists.list('cellXfs'), this.format(base, patch));
  }

  /** A stored cell format with the changed parts; what it refers to is in the lists then. */
  format(base: number, patch: StylePatch): RawElement {
    this.#lists.complete();
    const entries = entriesOf(this.#lists.list('cellXfs'));
    return this.#patched(entries[base] ?? entries[0], patch);
  }

  #patched(stored: RawElement | undefined, patch: StylePatch): RawElement {
    const xf = stored
      ? cloneRaw(stored)
      : this.#lists.made('xf', { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 });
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
    const style = entriesOf(this.#lists.list('cellStyleXfs'))[xfId];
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
    for (const { attrs } of entriesOf(this.#lists.list('cellXfs')))
      if (Number(attrs.get('xfId') ?? 0) === xfId) attrs.set('xfId', '0');
    const list = this.#namedStyles();
    const gone = new Set(this.#stylesAt(xfId));
    const kept = elementChildren(list).filter(each => !gone.has(each));
    setChildren(list, kept);
    list.attrs.set('count', String(kept.length));
    // Formats are counted by their place: only the last ones can go.
    const formats = this.#lists.list('cellStyleXfs');
    const entries = elementChildren(formats);
    while (entries.length > 1 && this.#stylesAt(entries.length - 1).length === 0) entries.pop();
    setChildren(formats, entries);
    formats.attrs.set('count', String(entries.length));
  }

  /** A file without any has “Normal”. */
  #namedStyles(): RawElement {
    const list = ensureChild(this.#lists.root, 'cellStyles', stylesheetOrder);
    if (elementChildren(list).length > 0) return list;
    setChildren(list, [this.#lists.made('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })]);
    list.attrs.set('count', '1');
    return list;
  }

  #stylesAt(xfId: number): readonly RawElement[] {
    const list = this.#namedStyles();
    return elementChildren(list).filter(({ attrs }) => Number(attrs.get('xfId') ?? 0) === xfId);
  }

  /** What a cell has of its own, other than its style says, stays. `children` are parts of the format itself. */
  redefine(xfId: number, look: RawElement | number, children: readonly string[] = ['alignment']): void {
    const formats = entriesOf(this.#lists.list('cellXfs'));
    const source = typeof look === 'number' ? (formats[look] ?? formats[0]) : look;
    const style = entriesOf(this.#lists.list('cellStyleXfs'))[xfId];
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
      kind === 'fontId' ? [this.#lists.list('fonts'), fontOrder] : [this.#lists.list('borders'), borderOrder];
    const entries = entriesOf(list);
    const [mine, before, after] = [entries[own], entries[then], entries[now]];
    if (!mine || !before || !after) return own;
    const made = cloneRaw(mine);
    for (const name of order) {
      if (markupOf(mine, name) !== markupOf(before, name)) continue;
      const part = rawChild(after, name);
      setRawChild(made, part && cloneRaw(part), name, order);
    }
    return this.#lists.place(list, made);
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
    const formats = this.#lists.list('cellStyleXfs');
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
    formats.children.push(this.#lists.made('xf', attrs, own));
    formats.attrs.set('count', String(xfId + 1));
    list.children.push(this.#lists.made('cellStyle', { name, xfId, builtinId }));
    list.attrs.set('count', String(styles.length + 1));
    return String(xfId);
  }

  /** A built-in id is of use only where the file gives it no other meaning. */
  #numberFormat(code: string, builtin = builtInFormatId(code)): number {
    const stored = elementChildren(rawChild(this.#lists.root, 'numFmts'));
    const own = stored.find(each => Number(each.attrs.get('numFmtId')) === builtin)?.attrs.get('formatCode');
    const isFree = own === undefined || own === code;
    const isBuiltin = builtin !== undefined && isFree && (builtin > 0 || code === 'General');
    if (isBuiltin && (own === code || code === builtInFormatCode(builtin))) return builtin;
    const list = this.#lists.list('numFmts');
    const entries = elementChildren(list);
    // A region's own code for a built-in format stands beside its id.
    if (isBuiltin) return this.#addNumberFormat(list, builtin, code);
    const known = entries.find(each => each.attrs.get('formatCode') === code);
    if (known) {
      const id = Number(known.attrs.get('numFmtId'));
      this.#lists.free?.use('numFmts', id);
      return id;
    }
    const free = this.#lists.free?.take('numFmts');
    if (free !== undefined) {
      entries.find(each => Number(each.attrs.get('numFmtId')) === free)!.attrs.set('formatCode', code);
      return free;
    }
    const id =
      Math.max(firstOwnNumberFormat - 1, ...entries.map(each => Number(each.attrs.get('numFmtId')))) + 1;
    return this.#addNumberFormat(list, id, code);
  }

  #addNumberFormat(list: RawElement, id: number, code: string): number {
    list.children.push(this.#lists.made('numFmt', { numFmtId: id, formatCode: code }));
    list.attrs.set('count', String(elementChildren(list).length));
    return id;
  }

  #font(base: number, patch: NonNullable<StylePatch['font']>): number {
    const fonts = this.#lists.list('fonts');
    const stored = entriesOf(fonts)[base];
    const font = stored ? cloneRaw(stored) : this.#lists.made('font');
    const set = (name: string, value: string | number | null | undefined) => {
      if (value === undefined) return;
      setRawChild(font, value === null ? undefined : this.#lists.made(name, { val: value }), name, fontOrder);
    };
    const flag = (name: string, on: boolean | undefined) => {
      if (on !== undefined) setRawChild(font, on ? this.#lists.made(name) : undefined, name, fontOrder);
    };
    flag('b', patch.bold);
    flag('i', patch.italic);
    flag('strike', patch.strike);
    set('u', patch.underline);
    set('vertAlign', patch.verticalAlign);
    set('sz', patch.size);
    if (patch.color !== undefined)
      setRawChild(font, colorElement(this.#lists.made, 'color', patch.color), 'color', fontOrder);
    if (patch.family !== undefined) {
      set('name', patch.family);
      for (const name of ['family', 'charset']) setRawChild(font, undefined, name, fontOrder);
    }
    // A font chosen by its name no longer follows the theme.
    set('scheme', patch.family !== undefined && patch.scheme === undefined ? null : patch.scheme);
    return this.#lists.place(fonts, font);
  }

  #fill(patch: StylePatch): number {
    const { made } = this.#lists;
    const { fill } = patch;
    const plain =
      fill && fill !== 'automatic'
        ? made('patternFill', { patternType: 'solid' }, [
            colorElement(made, 'fgColor', fill),
            made('bgColor', { indexed: 64 }),
          ])
        : made('patternFill', { patternType: 'none' });
    return this.#lists.place(
      this.#lists.list('fills'),
      made('fill', {}, [paintElement(made, patch) ?? plain]),
    );
  }

  #border(base: number, patch: NonNullable<StylePatch['borders']>): number {
    const borders = this.#lists.list('borders');
    const stored = entriesOf(borders)[base];
    const border = stored ? cloneRaw(stored) : this.#lists.made('border');
    for (const side of ['left', 'right', 'top', 'bottom', 'diagonal'] as const) {
      const change: { line: BorderLine; color?: ColorChoice } | null | undefined = patch[side];
      if (change === undefined) continue;
      const logical = { left: 'start', right: 'end' }[side as 'left' | 'right'];
      const name = logical && rawChild(border, logical) ? logical : side;
      const element = change
        ? this.#lists.made(name, { style: change.line }, [
            colorElement(this.#lists.made, 'color', change.color ?? 'automatic'),
          ])
        : this.#lists.made(name);
      setRawChild(border, element, name, borderOrder);
    }
    for (const name of ['diagonalUp', 'diagonalDown'] as const) {
      if (patch[name] !== undefined) border.attrs.set(name, patch[name] ? '1' : '0');
    }
    return this.#lists.place(borders, border);
  }

  #alignment(xf: RawElement, patch: StylePatch): void {
    const given = alignmentAttributes(patch);
    if (!given) return;
    const element = ensureChild(xf, 'alignment', cellFormatOrder);
    for (const [name, value] of Object.entries(given)) element.attrs.set(name, String(value));
    xf.attrs.set('applyAlignment', '1');
  }
}
