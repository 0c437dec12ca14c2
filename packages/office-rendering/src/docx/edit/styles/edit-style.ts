// Styles made and changed after the look of the selected text.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { changeParagraphs } from '#docx/edit/format/format-paragraphs.ts';
import { stylesOf } from '#docx/edit/format/inherited-look.ts';
import { prefixOfRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** What a paragraph and its text say themselves, apart from what no style can hold. */
interface OwnLook {
  /**
   * These are the document's own nodes, not copies, so whoever puts them elsewhere has to clone
   * them first, as putLook does.
   */
  readonly paragraph: readonly LosslessNode[];
  readonly text: readonly LosslessNode[];
}

/**
 * Names without prefix, since they are compared with localName. ownLook never takes these into a
 * style and takeStyle never strips them, so a paragraph keeps its list, its section end, its
 * language and its change records.
 */
const BESIDE = new Set(
  'pStyle rStyle rPr sectPr numPr lang pPrChange rPrChange ins del moveFrom moveTo'.split(' '),
);

/**
 * Only the first selected paragraph and a single run count, however far the selection reaches.
 */
function ownLook({ document, range }: WordEdit): OwnLook {
  const { node } = document.paragraphs[range.start.paragraph]!;
  const runs = positioned(flattenInline(node)).filter(item => localName(item.node) === 'r' && !item.marker);
  // The run behind the start wins at a boundary: with runs that end at 5 and 9, offset 5 finds the
  // second. Offset 9 finds none and falls back to the last; a paragraph without runs gives no text
  // properties.
  const run = runs.find(item => item.end > range.start.offset) ?? runs.at(-1);
  const said = (properties: LosslessNode | undefined) =>
    (properties ? elements(properties) : []).filter(each => !BESIDE.has(localName(each)));
  return { paragraph: said(first(node, 'pPr')), text: said(first(run?.node, 'rPr')) };
}

/** Makes a paragraph style of this name, based on the present one, and gives it to the selected paragraphs. */
export const createStyle =
  (name: string): WordCommand =>
  edit => {
    // Read before anything changes, because takeStyle later removes these very properties from the
    // selected text.
    const look = ownLook(edit);
    const root = opened(writeMainPart(edit, 'styles'));
    const stored = elements(root, 'style');
    const isTaken = (style: LosslessNode) =>
      attribute(first(style, 'name'), 'val')?.toLowerCase() === name.toLowerCase();
    // Case doesn't count, so “Quote” is taken once “quote” exists. The check comes before the new
    // style is added.
    if (stored.some(isTaken)) throw new UserFacingError(tr('There is a style “{name}” already.', { name }));
    const id = freeId(name, new Set(stored.map(style => attribute(style, 'styleId'))));
    // The styles part may use another prefix than the document's text, or none, so names for it
    // are built from its own root.
    const prefix = prefixOfRoot(root);
    const named = (local: string) => (prefix === '' ? local : `${prefix}:${local}`);
    const says = (local: string, val: string) => create(named(local), { [named('val')]: val });
    const { node } = edit.document.paragraphs[edit.range.start.paragraph]!;
    // A first paragraph without a style of its own counts as having the default one; if there is
    // no default either, basedOn is left out.
    const base =
      attribute(first(first(node, 'pPr'), 'pStyle'), 'val') ??
      stylesOf(edit.document.model).defaultParagraphStyle;
    const style = create(
      named('style'),
      { [named('type')]: 'paragraph', [named('customStyle')]: 1, [named('styleId')]: id },
      [says('name', name), ...(base ? [says('basedOn', base)] : []), create(named('qFormat'))],
    );
    root.children.push(style);
    putLook(edit, style, look);
    takeStyle(edit, id);
    return undefined;
  };

/** Gives a style the look of the selected text, wherever it is used. */
export const updateStyle =
  (id: string): WordCommand =>
  edit => {
    const look = ownLook(edit);
    const root = writeMainPart(edit, 'styles');
    const style = elements(root, 'style').find(each => attribute(each, 'styleId') === id);
    // With an unknown id the selected text keeps its own properties.
    if (!style) return undefined;
    putLook(edit, style, look);
    takeStyle(edit, id);
    return undefined;
  };

/**
 * Keeps letters and digits of any script: “My Style!” gives MyStyle, then MyStyle1 and MyStyle2
 * while those before are used. A name of signs alone starts from Style.
 */
function freeId(name: string, used: ReadonlySet<string | undefined>): string {
  const stem = name.replace(/[^\p{L}\p{N}]/gu, '') || 'Style';
  let id = stem;
  for (let number = 1; used.has(id); number++) id = `${stem}${number}`;
  return id;
}

/**
 * Merges rather than replaces: a property of the look takes the place of the style's one of that
 * name, and whatever else the style says stays.
 */
function putLook(edit: WordEdit, style: LosslessNode, { paragraph, text }: OwnLook): void {
  const prefix = prefixOfRoot(style);
  const named = (local: string) => (prefix === '' ? local : `${prefix}:${local}`);
  for (const [local, properties] of [
    ['pPr', paragraph],
    ['rPr', text],
  ] as const) {
    if (properties.length === 0) continue;
    let holder = first(style, local);
    if (!holder) {
      holder = create(named(local));
      // What has to stand behind the new holder. In a style with name, qFormat and rPr, a new pPr
      // goes in at index 2, before rPr; where none of these is found, it goes to the end.
      const before = new Set(
        local === 'pPr'
          ? ['rPr', 'tblPr', 'trPr', 'tcPr', 'tblStylePr']
          : ['tblPr', 'trPr', 'tcPr', 'tblStylePr'],
      );
      const at = style.children.findIndex(each => typeof each !== 'string' && before.has(localName(each)));
      opened(style).children.splice(at < 0 ? style.children.length : at, 0, holder);
    }
    for (const property of properties) {
      const copy = withOwnPrefix(cloneTree(property), edit.prefix, prefix);
      // setProperty first makes an empty element of that name in the holder; the copy then takes
      // its slot, bringing its attributes and children along whole.
      setProperty(holder, copy.name, {});
      holder.children[holder.children.indexOf(first(holder, localName(copy))!)] = copy;
    }
  }
}

/** The selected paragraphs have the style, and say nothing any more that it says. */
function takeStyle(edit: WordEdit, id: string): void {
  const { prefix, document } = edit;
  changeParagraphs(edit, (properties, paragraph) => {
    const isDefault = stylesOf(document.model).defaultParagraphStyle === id;
    for (const each of elements(properties)) if (!BESIDE.has(localName(each))) remove(properties, each);
    // The default style is expressed by having no pStyle.
    setProperty(properties, `${prefix}:pStyle`, isDefault ? null : { [`${prefix}:val`]: id });
    const node = edit.paragraph(paragraph);
    for (const { node: run } of flattenInline(node)) {
      // Frozen nodes can't be changed, so they are passed over.
      const look = Object.isFrozen(run) ? undefined : first(run, 'rPr');
      if (!look) continue;
      for (const each of elements(look)) if (!BESIDE.has(localName(each))) remove(look, each);
      // An rPr that still holds something from BESIDE, such as rStyle or lang, stays.
      if (first(look) === undefined) remove(run, look);
    }
  });
}
