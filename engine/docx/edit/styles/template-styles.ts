// Brings the styles of a document up to date with those of its template.
import { attribute, attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements, first, valueIn, walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { carryLists } from '#docx/edit/clipboard/carried/carried-lists.ts';
import { carryNamespaces } from '#docx/edit/clipboard/carried/carried-namespaces.ts';
import { nameStyles, OwnStyles } from '#docx/edit/clipboard/carried/carried-styles.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { listFont } from '#docx/edit/parts/font-table.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { mainDocumentPart } from '#docx/read/parts/main-part.ts';

/**
 * Each style of the template takes the place of the one that has its name here, under the id by which the text knows it.
 * Styles that only the document has stay. Fonts and colors of the theme are those of the document's own.
 */
export const takeTemplateStyles =
  (template: OfficePackage): WordCommand =>
  edit => {
    // Parts are looked up from the template's own main part, whose relationships name them.
    const main = mainDocumentPart(template);
    const part = template.related(main, 'styles');
    // A relationship can name a part that the package lacks; then, as without any styles, the
    // document stays as it is.
    const source = part !== undefined && template.has(part) ? first(storedTree(template, part)) : undefined;
    if (!source) return undefined;
    const stored = elements(source, 'style');
    const own = mainPartRoot(edit, 'styles') ?? writeMainPart(edit, 'styles');
    const known = new OwnStyles(own);
    // Maps each template id to the one used here, such as Heading1 to berschrift1. The map must be
    // complete before styles are copied, since a style can refer to one that comes later.
    const ids = new Map(
      stored.map(style => [attribute(style, 'styleId') ?? '', known.idOf(style) ?? known.add(style)]),
    );
    // All changes go into a clone, so that `own` still shows the former state for the comparison
    // below.
    const root = opened(cloneTree(own));
    carryNamespaces(stored, source, root, () => root);
    const copies = stored.map(style => {
      const copy = withOwnPrefix(cloneTree(style), source, prefixOfRoot(root));
      // The copy takes the document's id, so paragraphs that name the style need no change.
      setAttribute(copy, attributeName(copy, 'styleId')!, ids.get(attribute(style, 'styleId') ?? '')!);
      // References between styles follow the same map; an id that isn't in it stays as written.
      nameStyles(copy, ['basedOn', 'link', 'next'], id => ids.get(id) ?? id);
      return copy;
    });
    const numbering = template.related(main, 'numbering');
    // Comes before the copies are placed and compared, because their list numbers have to be those
    // of this document.
    carryLists(edit, copies, { package: template, part: numbering, styles: ids });
    putStyles(root, copies, defaultsOf(source, root));
    // Nothing differs, so the styles part isn't rewritten; a second update with the same template
    // ends here.
    if (serialize(root) === serialize(own)) return undefined;
    const written = opened(writeMainPart(edit, 'styles'));
    // The opening goes along with the children, since namespaces were carried onto this root.
    written.open = root.open;
    written.children = root.children;
    // Needs the final list numbers in the copies and the carried lists in the numbering part.
    leaveOldLists(edit, copies);
    for (const fonts of copies.flatMap(copy => walk(copy, 'rFonts')))
      listFont(edit, attribute(fonts, 'ascii') ?? '');
    return undefined;
  };

/**
 * Without defaults in the template the result is undefined, and putStyles leaves the document's
 * own in place.
 */
function defaultsOf(source: LosslessNode, root: LosslessNode): LosslessNode | undefined {
  const defaults = first(source, 'docDefaults');
  return defaults && withOwnPrefix(cloneTree(defaults), source, prefixOfRoot(root));
}

/**
 * Changes `root` in place: a copy takes the position of the style with its id, and the remaining
 * ones follow at the end.
 */
function putStyles(
  root: LosslessNode,
  copies: readonly LosslessNode[],
  defaults: LosslessNode | undefined,
): void {
  // Copies leave this map once they are placed, so what is left at the end are the styles new to
  // the document.
  const byId = new Map(copies.map(copy => [attribute(copy, 'styleId'), copy]));
  // The kinds, such as paragraph, for which the template brings a default style.
  const usual = new Set(copies.filter(isDefault).map(copy => attribute(copy, 'type')));
  const old = first(root, 'docDefaults');
  // Defaults have to come before the styles, so they replace the old ones where they stand or go
  // to the very front.
  if (old && defaults) root.children[root.children.indexOf(old)] = defaults;
  else if (defaults) root.children.unshift(defaults);
  root.children = root.children.map(each => {
    const own = typeof each === 'string' ? undefined : byId.get(attribute(each, 'styleId'));
    if (own && attribute(each as LosslessNode, 'type') === attribute(own, 'type')) {
      byId.delete(attribute(own, 'styleId'));
      return own;
    }
    return each;
  });
  // Of each kind, one style is that of text without any.
  for (const style of elements(root, 'style')) {
    // A document style gives up its default mark only if the template has a default of the same
    // type; otherwise that type would end up with none.
    const name = attributeName(style, 'default');
    if (name && !copies.includes(style) && usual.has(attribute(style, 'type'))) removeAttribute(style, name);
  }
  root.children.push(...byId.values());
}

const isDefault = (style: LosslessNode) => /^(?:1|true|on)$/.test(attribute(style, 'default') ?? '');

/** A level of another list that still leads to a style would count it a second time. */
function leaveOldLists(edit: WordEdit, styles: readonly LosslessNode[]): void {
  // Asked first because writeMainPart would otherwise bring a numbering part into a document
  // without lists.
  if (!mainPartRoot(edit, 'numbering')) return;
  const root = writeMainPart(edit, 'numbering');
  // Two steps lead from a style to its list: numId names a `num`, and that names the abstractNum
  // with the levels.
  const definitionOf = new Map(
    elements(root, 'num').map(num => [attribute(num, 'numId'), valueIn(num, 'abstractNumId')]),
  );
  // A style without a list is kept with undefined, so it matches no definition and old links to it
  // go as well.
  const listOf = new Map(
    styles.map(style => [
      attribute(style, 'styleId'),
      definitionOf.get(valueIn(first(first(style, 'pPr'), 'numPr'), 'numId')),
    ]),
  );
  for (const definition of elements(root, 'abstractNum'))
    for (const level of elements(definition, 'lvl')) {
      const link = first(level, 'pStyle');
      const style = attribute(link, 'val');
      // Links to styles that didn't come from the template are left alone, because `listOf`
      // doesn't have them.
      if (link && listOf.has(style) && listOf.get(style) !== attribute(definition, 'abstractNumId'))
        remove(level, link);
    }
}
