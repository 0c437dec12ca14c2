// The stylesheet of a workbook as new formats of cells and changed cell styles are written into it.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { ensureChild, putChild, removeChildren, setChild } from '#core/lossless/child-order.ts';
import { contentKey } from '#core/lossless/content-key.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { builtInFormatCode, builtInFormatId } from '#formats/locale/built-in-formats.ts';
import type { BorderLine, CellStyleLink, ColorChoice, StylePatch } from '#xlsx/model/style.ts';
import { alignmentAttributes, colorElement, paintElement } from './look-markup.ts';
import { entriesOf, type StyleLists } from './style-lists.ts';

/**
 * New ids start here at the earliest: `#numberFormat` takes one more than the greater of 163 and
 * the highest stored id. An empty list gives 164, a list with 164 and 170 gives 171.
 */
const firstOwnNumberFormat = 164;

/** What formats name by number, and the flags that tell whether a style includes it. */
const definedParts = {
  numFmtId: 'applyNumberFormat',
  fontId: 'applyFont',
  fillId: 'applyFill',
  borderId: 'applyBorder',
} as const;

/**
 * The keys are those of a link's `defines`, by which `changeStyle` looks them up. Alignment and
 * protection stand only here, as they are children of a format and not numbers that lead to
 * another list.
 */
const includedFlags = {
  numberFormat: 'applyNumberFormat',
  font: 'applyFont',
  fill: 'applyFill',
  border: 'applyBorder',
  alignment: 'applyAlignment',
  protection: 'applyProtection',
} as const;

/** What a child holds; nothing where there is none. */
function contentOf(parent: LosslessNode, name: string): string | undefined {
  // Two formats that both lack the child compare as equal, since both give undefined. `redefine`
  // and `#followed` rely on that.
  const child = first(parent, name);
  return child && contentKey(child);
}

/** What is written into a stylesheet: formats of cells with all that they refer to, and cell styles. */
export class Stylesheet {
  readonly #lists: StyleLists;
  readonly #checkbox: (xf: LosslessNode, on: boolean) => void;

  constructor(lists: StyleLists, checkbox: (xf: LosslessNode, on: boolean) => void) {
    this.#lists = lists;
    this.#checkbox = checkbox;
  }

  cut(): void {
    this.#lists.free?.cut();
  }

  /** Whether the new format can have that very place among the cell formats. */
  addAt(base: number, patch: StylePatch, index: number): boolean {
    // The format is built before its place is tested, so its fonts, fills, borders and number
    // formats have entries in their lists even if the answer is false.
    return this.#lists.placeAt(this.#lists.list('cellXfs'), this.format(base, patch), index);
  }

  /** The place of a new format among the cell formats. */
  add(base: number, patch: StylePatch): number {
    return this.#lists.place(this.#lists.list('cellXfs'), this.format(base, patch));
  }

  /** A stored cell format with the changed parts; what it refers to is in the lists then. */
  format(base: number, patch: StylePatch): LosslessNode {
    // Must come before the entries are read: it gives `cellXfs` its first entry, to which a base
    // out of range falls back, and gives the other lists the entries that number 0 refers to.
    this.#lists.complete();
    const entries = entriesOf(this.#lists.list('cellXfs'));
    return this.#patched(entries[base] ?? entries[0], patch);
  }

  /**
   * Works on a copy, so the stored format and the cells that use it keep their look until the
   * caller places the result. Parts that the patch leaves out stay as they were.
   */
  #patched(stored: LosslessNode | undefined, patch: StylePatch): LosslessNode {
    const xf = stored
      ? cloneTree(stored)
      : this.#lists.made('xf', { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 });
    // The number and its flag are written together, so that a part set here counts as the format's
    // own.
    const apply = (attributeName: string, id: number, flag: string) => {
      setAttribute(xf, attributeName, id);
      setAttribute(xf, flag, '1');
    };
    if (patch.numberFormat !== undefined) {
      const id = this.#numberFormat(patch.numberFormat, patch.numberFormatBuiltin);
      apply('numFmtId', id, 'applyNumberFormat');
    }
    // The new font builds on the one the format has now: a patch with only `bold` on a format with
    // font 3 gives font 3 plus bold. Borders work the same way.
    if (patch.font)
      apply('fontId', this.#font(Number(attribute(xf, 'fontId') ?? 0), patch.font), 'applyFont');
    // The key alone is enough: `fill: undefined` also leads to a new fill, while a patch without
    // the key keeps the old one. The stored fill isn't passed on, because a fill is replaced as a
    // whole.
    if ('fill' in patch || patch.pattern || patch.gradient) apply('fillId', this.#fill(patch), 'applyFill');
    if (patch.borders) {
      apply('borderId', this.#border(Number(attribute(xf, 'borderId') ?? 0), patch.borders), 'applyBorder');
    }
    this.#alignment(xf, patch);
    if (patch.protection) {
      const element = ensureChild(xf, 'protection');
      const { locked, hidden } = patch.protection;
      if (locked !== undefined) setAttribute(element, 'locked', locked ? '1' : '0');
      if (hidden !== undefined) setAttribute(element, 'hidden', hidden ? '1' : '0');
      setAttribute(xf, 'applyProtection', '1');
    }
    // Has to follow the changes above: if the style doesn't exist yet, `#namedStyle` copies the
    // numbers and children that `xf` has at this point.
    if (patch.cellStyle) setAttribute(xf, 'xfId', this.#namedStyle(patch.cellStyle, xf));
    if (patch.checkbox !== undefined) this.#checkbox(xf, patch.checkbox);
    // Three cases: true sets the attribute, false takes it away, undefined leaves what is stored.
    for (const flag of ['quotePrefix', 'pivotButton'] as const) {
      if (patch[flag] === true) setAttribute(xf, flag, '1');
      else if (patch[flag] === false) removeAttribute(xf, flag);
    }
    return xf;
  }

  /**
   * Changes the stored style in place, so its number stays valid for all that name it. An unknown
   * number changes nothing.
   */
  changeStyle(xfId: number, patch: StylePatch, includes: CellStyleLink['defines']): void {
    const style = entriesOf(this.#lists.list('cellStyleXfs'))[xfId];
    if (!style) return;
    // The patched copy serves only as the source; `redefine` carries its parts over to the style
    // and to the cell formats that follow it.
    this.redefine(xfId, this.#patched(style, patch), ['alignment', 'protection']);
    // Only after `redefine`, which removes such flags from the style and would wipe out a '0'
    // written earlier.
    for (const [part, flag] of Object.entries(includedFlags)) {
      setAttribute(style, flag, includes[part as keyof typeof includedFlags] ? undefined : '0');
    }
  }

  /**
   * Several names can share one format; all of them get the new name.
   */
  renameStyle(xfId: number, name: string): void {
    for (const each of this.#stylesAt(xfId)) setAttribute(each, 'name', name);
  }

  removeStyle(xfId: number): void {
    // Cell formats of the removed style go over to style 0 but keep their own numbers and
    // children. A missing `xfId` counts as 0 here, as everywhere in this class.
    for (const entry of entriesOf(this.#lists.list('cellXfs')))
      if (Number(attribute(entry, 'xfId') ?? 0) === xfId) setAttribute(entry, 'xfId', '0');
    const list = this.#namedStyles();
    // The names have to go before the formats are looked at, since the loop below asks `#stylesAt`
    // which formats are still named.
    const gone = new Set(this.#stylesAt(xfId));
    const kept = elements(list).filter(each => !gone.has(each));
    list.children = kept;
    setAttribute(list, 'count', kept.length);
    // Formats are counted by their place: only the last ones can go.
    const formats = this.#lists.list('cellStyleXfs');
    const entries = elements(formats);
    // Cuts from the end up to the first format that still has a name; the very first one stays in
    // any case. With formats 0 to 3, removing style 1 cuts nothing while 3 is named. Once 1 and 2
    // have lost their names, removing 3 cuts all three.
    while (entries.length > 1 && this.#stylesAt(entries.length - 1).length === 0) entries.pop();
    formats.children = entries;
    setAttribute(formats, 'count', entries.length);
  }

  /** A file without any has “Normal”. */
  #namedStyles(): LosslessNode {
    const list = ensureChild(this.#lists.root, 'cellStyles');
    if (elements(list).length > 0) return list;
    list.children = [this.#lists.made('cellStyle', { name: 'Normal', xfId: 0, builtinId: 0 })];
    setAttribute(list, 'count', '1');
    return list;
  }

  #stylesAt(xfId: number): readonly LosslessNode[] {
    const list = this.#namedStyles();
    return elements(list).filter(each => Number(attribute(each, 'xfId') ?? 0) === xfId);
  }

  /** What a cell has of its own, other than its style says, stays. `children` are parts of the format itself. */
  redefine(xfId: number, look: LosslessNode | number, children: readonly string[] = ['alignment']): void {
    const formats = entriesOf(this.#lists.list('cellXfs'));
    const source = typeof look === 'number' ? (formats[look] ?? formats[0]) : look;
    const style = entriesOf(this.#lists.list('cellStyleXfs'))[xfId];
    if (!source || !style) return;
    // Collected once, before anything changes, and used for the numbers and the children alike.
    const following = formats.filter(each => Number(attribute(each, 'xfId') ?? 0) === xfId);
    for (const [name, flag] of Object.entries(definedParts)) {
      const value = (xf: LosslessNode) => Number(attribute(xf, name) ?? 0);
      // Both are read before the loop, because the comparison needs the style's old number, which
      // is overwritten only after all followers are done.
      const [then, now] = [value(style), value(source)];
      for (const xf of following) {
        // Say the style goes from font 2 to font 5: a format with font 2 gets 5, one with font 7
        // gets a mix of 7 and 5 from `#followed`. A differing number format or fill stays, as it
        // has no parts to mix.
        if (value(xf) === then) setAttribute(xf, name, now);
        else if (name === 'fontId' || name === 'borderId')
          setAttribute(xf, name, this.#followed(name, value(xf), then, now));
      }
      setAttribute(style, name, now);
      removeAttribute(style, flag);
    }
    for (const name of children) {
      const child = first(source, name);
      // Kept as a key from before the loop, which changes the style itself as its last item. Each
      // format gets a copy of its own, so that a later change to one doesn't reach the others.
      const before = contentOf(style, name);
      for (const xf of [...following, style]) {
        if (contentOf(xf, name) === before) putChild(xf, name, child && cloneTree(child));
      }
    }
    removeAttribute(style, 'applyAlignment');
  }

  /** A font or border that differs from the style's in some of its parts takes all others from the new one. */
  #followed(kind: 'fontId' | 'borderId', own: number, then: number, now: number): number {
    const list = this.#lists.list(kind === 'fontId' ? 'fonts' : 'borders');
    const entries = entriesOf(list);
    const [mine, before, after] = [entries[own], entries[then], entries[now]];
    // Without all three entries there is nothing to compare, and the format keeps its number.
    if (!mine || !before || !after) return own;
    // A copy, since other formats may name the same entry.
    const made = cloneTree(mine);
    // Names from all three entries are needed: a part only the new one has is added, and one that
    // the new one lacks is dropped. If the style goes from Arial 11 to Calibri 12, a cell with
    // Arial 11 bold ends up with Calibri 12 bold.
    for (const name of new Set([mine, before, after].flatMap(each => elements(each)).map(localName))) {
      if (contentOf(mine, name) !== contentOf(before, name)) continue;
      const part = first(after, name);
      putChild(made, name, part && cloneTree(part));
    }
    return this.#lists.place(list, made);
  }

  /** The style's format; one that the file doesn't have yet is made of the first cell's. */
  #namedStyle({ name, builtinId, defines }: CellStyleLink, xf: LosslessNode): string {
    const list = this.#namedStyles();
    const styles = elements(list);
    // The built-in id decides where both sides have one, so a style named differently in another
    // language is still found. Otherwise the names are compared without regard to case.
    const known = styles.find(entry =>
      builtinId === undefined || attribute(entry, 'builtinId') === undefined
        ? attribute(entry, 'name')?.toLowerCase() === name.toLowerCase()
        : Number(attribute(entry, 'builtinId')) === builtinId,
    );
    // A style that exists is taken as it is; `defines` matters only for a new one.
    if (known) return attribute(known, 'xfId') ?? '0';
    // Parts that the style doesn't include point at entry 0 and get the flag 0; included ones take
    // the cell's number and no flag.
    const value = (attributeName: string, isDefined: boolean) =>
      isDefined ? (attribute(xf, attributeName) ?? '0') : '0';
    const flag = (isDefined: boolean) => (isDefined ? undefined : 0);
    const formats = this.#lists.list('cellStyleXfs');
    // Each style has a format of its own, also where another one looks the same.
    const xfId = entriesOf(formats).length;
    const own = [
      defines.alignment ? first(xf, 'alignment') : undefined,
      defines.protection ? first(xf, 'protection') : undefined,
    ].flatMap(each => (each ? [cloneTree(each)] : []));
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
    setAttribute(formats, 'count', xfId + 1);
    list.children.push(this.#lists.made('cellStyle', { name, xfId, builtinId }));
    setAttribute(list, 'count', styles.length + 1);
    return String(xfId);
  }

  /** A built-in id is of use only where the file gives it no other meaning. */
  #numberFormat(code: string, builtin = builtInFormatId(code)): number {
    // Looks whether the file itself gives a code to the built-in id. Without such an id nothing
    // matches, and the search goes on among the file's own formats.
    const stored = elements(first(this.#lists.root, 'numFmts'));
    const own = attribute(
      stored.find(each => Number(attribute(each, 'numFmtId')) === builtin),
      'formatCode',
    );
    const isFree = own === undefined || own === code;
    // Id 0 counts only for 'General'; any other code that comes with 0 is treated as a format of
    // the file's own.
    const isBuiltin = builtin !== undefined && isFree && (builtin > 0 || code === 'General');
    // No entry is needed where the id already means this code: '0.00' simply gives 2, unless the
    // file has defined 2 otherwise.
    if (isBuiltin && (own === code || code === builtInFormatCode(builtin))) return builtin;
    const list = this.#lists.list('numFmts');
    const entries = elements(list);
    // A region's own code for a built-in format stands beside its id.
    if (isBuiltin) return this.#addNumberFormat(list, builtin, code);
    const known = entries.find(each => attribute(each, 'formatCode') === code);
    if (known) {
      const id = Number(attribute(known, 'numFmtId'));
      // Marks the id as used, so that it isn't handed out for another code later.
      this.#lists.free?.use('numFmts', id);
      return id;
    }
    // For this list the free places are ids, not positions. The entry keeps its id and only its
    // code is replaced, which is why it must be found by `numFmtId`.
    const free = this.#lists.free?.take('numFmts');
    if (free !== undefined) {
      setAttribute(entries.find(each => Number(attribute(each, 'numFmtId')) === free)!, 'formatCode', code);
      return free;
    }
    const id =
      Math.max(firstOwnNumberFormat - 1, ...entries.map(each => Number(attribute(each, 'numFmtId')))) + 1;
    return this.#addNumberFormat(list, id, code);
  }

  #addNumberFormat(list: LosslessNode, id: number, code: string): number {
    list.children.push(this.#lists.made('numFmt', { numFmtId: id, formatCode: code }));
    // The count comes from the elements, as ids have gaps and say nothing about the length.
    setAttribute(list, 'count', elements(list).length);
    return id;
  }

  #font(base: number, patch: NonNullable<StylePatch['font']>): number {
    const fonts = this.#lists.list('fonts');
    const stored = entriesOf(fonts)[base];
    // Other formats may share the stored font, so the change goes into a copy; a base that isn't
    // in the list starts from an empty font.
    const font = stored ? cloneTree(stored) : this.#lists.made('font');
    // Undefined leaves the part alone, null removes it, and any other value replaces the whole
    // element.
    const set = (name: string, value: string | number | null | undefined) => {
      if (value === undefined) return;
      putChild(font, name, value === null ? undefined : this.#lists.made(name, { val: value }));
    };
    const flag = (name: string, on: boolean | undefined) => {
      if (on !== undefined) putChild(font, name, on ? this.#lists.made(name) : undefined);
    };
    flag('b', patch.bold);
    flag('i', patch.italic);
    flag('strike', patch.strike);
    set('u', patch.underline);
    set('vertAlign', patch.verticalAlign);
    set('sz', patch.size);
    if (patch.color !== undefined) setChild(font, colorElement(this.#lists.made, 'color', patch.color));
    if (patch.family !== undefined) {
      set('name', patch.family);
      // These two describe the font of the former name and would not fit the new one.
      for (const name of ['family', 'charset']) removeChildren(font, name);
    }
    // A font chosen by its name no longer follows the theme.
    set('scheme', patch.family !== undefined && patch.scheme === undefined ? null : patch.scheme);
    return this.#lists.place(fonts, font);
  }

  #fill(patch: StylePatch): number {
    const { made } = this.#lists;
    const { fill } = patch;
    // In a solid pattern the foreground colour is the one that shows, so the fill colour goes
    // there. 'automatic' and a missing fill both give the pattern 'none'. This is used only if
    // `paintElement` gives nothing.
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
    const border = stored ? cloneTree(stored) : this.#lists.made('border');
    for (const side of ['left', 'right', 'top', 'bottom', 'diagonal'] as const) {
      const change: { line: BorderLine; color?: ColorChoice } | null | undefined = patch[side];
      if (change === undefined) continue;
      // Some borders call their sides `start` and `end`. The name that is already there is kept,
      // so that a change to `left` replaces `start` instead of adding a second element for the
      // same side. The other sides have no such name and give undefined.
      const logical = { left: 'start', right: 'end' }[side as 'left' | 'right'];
      const name = logical && first(border, logical) ? logical : side;
      // Null leaves an empty element, a side without a line, whereas undefined has skipped the
      // side above.
      const element = change
        ? this.#lists.made(name, { style: change.line }, [
            colorElement(this.#lists.made, 'color', change.color ?? 'automatic'),
          ])
        : this.#lists.made(name);
      setChild(border, element);
    }
    for (const name of ['diagonalUp', 'diagonalDown'] as const) {
      if (patch[name] !== undefined) setAttribute(border, name, patch[name] ? '1' : '0');
    }
    return this.#lists.place(borders, border);
  }

  #alignment(xf: LosslessNode, patch: StylePatch): void {
    const given = alignmentAttributes(patch);
    // Returns before `ensureChild`, so a patch without alignment leaves neither an empty element
    // nor a flag. Otherwise the given attributes are merged into the stored ones.
    if (!given) return;
    const element = ensureChild(xf, 'alignment');
    for (const [name, value] of Object.entries(given)) setAttribute(element, name, String(value));
    setAttribute(xf, 'applyAlignment', '1');
  }
}
