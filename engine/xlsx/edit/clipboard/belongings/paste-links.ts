// Links that lie on copied cells and come along with them.
import { attribute, attributeEntries } from '#core/lossless/attributes.ts';
import { ensureChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { dropLinks, linkId, relationshipsPrefix } from '#xlsx/edit/cells/hyperlinks.ts';
import {
  type CopiedCells,
  fromSheet,
  sheetRange,
  sourceMarkup,
  sourceSheet,
} from '#xlsx/edit/clipboard/copied-cells.ts';
import { landings, type Placement, placedRanges } from '#xlsx/edit/clipboard/placement.ts';
import { changeParts, editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { joinedRanges } from '#xlsx/edit/markup/range-lists.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { rangesTouch, rangeText } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import { rangesIn } from '#xlsx/read/ranges.ts';
import type { CopiedLink } from './belongings.ts';

/** The links that lie on the copied cells, in terms of the sheet that they come from. */
export function copiedLinks(copied: CopiedCells): readonly CopiedLink[] {
  // Carried cells have their links ready, with addresses already looked up, so no sheet markup is
  // read for them.
  if (copied.carried) return copied.carried.links;
  const area = sheetRange(copied);
  const entries = elements(first(sourceMarkup(copied), 'hyperlinks'));
  const known = entries.length > 0 ? copied.book.package.relationships(sourceSheet(copied).part) : [];
  return entries.flatMap((entry): readonly CopiedLink[] => {
    const ranges = rangesIn(attribute(entry, 'ref') ?? '');
    // An entry that touches the copied area keeps its full ranges here; where they land is worked
    // out when pasting.
    if (!rangesTouch(ranges, area)) return [];
    const id = linkId(entry);
    // A link to a place inside the workbook finds no relationship, and its address stays undefined
    // and is left out below.
    const address = known.find(each => each.id === id)?.target;
    // Drops ref, which is made anew for each landing, and every prefixed name such as r:id, which
    // means something only on the source sheet. Others, such as tooltip, are kept.
    const attributes = Object.fromEntries(attributeEntries(entry).filter(([name]) => !/^ref$|:/.test(name)));
    return ranges.map(range => ({ attributes, range, ...(address !== undefined && { address }) }));
  });
}

/** The target gets the links of the copied cells in place of its own. Call it within the step that pastes. */
export function pasteLinks(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  const moves = fromSheet(copied, placement);
  const landed = copiedLinks(copied).flatMap(link =>
    joinedRanges(landings(link.range, moves)).map(range => ({ ...link, range })),
  );
  // Both removals come before the new links are written: a cut range may overlap the target on the
  // same sheet, and dropping later would take away links that have just arrived.
  if (copied.cut) dropLinks(editor, copied.sheet, [copied.range]);
  dropLinks(editor, ref, placedRanges(placement));
  // The target has lost its own links by now, even if the copied cells bring none.
  if (landed.length === 0) return;
  // Done before the markup is edited, since the entries need these ids. The set gives links with
  // the same address a single relationship.
  const ids = linkOutside(editor, ref, new Set(landed.flatMap(({ address }) => address ?? [])));
  editSheetMarkup(editor, ref, root => {
    const prefix = relationshipsPrefix(root);
    const list = ensureChild(root, 'hyperlinks');
    const made = landed.map(({ attributes, range, address }): LosslessNode => {
      const id = address === undefined ? undefined : ids.get(address);
      // The copied attributes come last but can't override ref or the id, as copiedLinks leaves
      // out both.
      const named = { ref: rangeText(range), [`${prefix}:id`]: id, ...attributes };
      return create(sameNamespace(root, 'hyperlink'), named);
    });
    list.children = [...list.children, ...made];
    return true;
  });
}

/** The names under which the sheet knows the addresses. */
function linkOutside(
  editor: WorkbookEditor,
  ref: SheetRef,
  addresses: ReadonlySet<string>,
): ReadonlyMap<string, string> {
  if (addresses.size === 0) return new Map();
  const { part } = editor.sheet(ref);
  return changeParts(
    editor,
    parts =>
      new Map([...addresses].map(address => [address, parts.relateOutside(part, 'hyperlink', address)])),
  );
}
