// Table styles of a deck's own, for tables that keep their look in another design.
import { newGuid } from '#core/bytes/new-guid.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { tableStyleList } from '#pptx/building/table-style-list.ts';
import { tableStyleElement } from '#pptx/building/table-style-markup.ts';
import type { TableStyle } from '#pptx/deck-model/table.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { changeDeckParts } from '#pptx/stored/package/deck-store.ts';

/** Adds a style that looks like this one, unless the deck has it already, and gives the id by which tables name it. */
export function addTableStyle(scope: EditScope, style: TableStyle): string {
  const styleId = newGuid();
  const element = tableStyleElement({ ...style, id: styleId });
  const list = tableStyleList(scope.builder).slice(1);
  return changeDeckParts(scope.parts, parts => {
    const same = elements(first(parts.read(list))!).find(each => contentOf(each) === contentOf(element));
    if (same) return attribute(same, 'styleId')!;
    first(parts.write(list))!.children.push(element);
    return styleId;
  });
}

const contentOf = (style: LosslessNode) => elements(style).map(serialize).join('');
