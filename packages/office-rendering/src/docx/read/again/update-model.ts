// The model of a document after an edit, from the model before it.
import type { OfficePackage } from '#core/package/office-package.ts';
import { child, type XmlNode } from '#core/xml/node.ts';
import { BODY, childAddress, contentOf, controlContent, parsedTree } from '#docx/model/addresses.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { parseDocx } from '#docx/read/open-document.ts';
import { reuseOf } from './last-reading.ts';

/**
 * Reads what an edit changed. The result equals a full read of the new package, and every block, row, header and
 * note that the edit left alone is the very record that `model` has.
 */
export function updateDocxText(model: WordDocumentModel, written: OfficePackage): WordDocumentModel {
  const withFontFallbacks = reuseOf(model)?.context.withFontFallbacks;
  return parseDocx(written, { reuse: model, ...(withFontFallbacks && { withFontFallbacks }) });
}

const keyIndexes = new WeakMap<WordDocumentModel, ReadonlyMap<string, string>>();

/** An address of the model with its blocks' keys replaced by their places in the file. */
export function positionalAddress(doc: WordDocumentModel, address: string): string {
  if (!address.startsWith(`${BODY}/`)) return address;
  const index = bodyKeyIndex(doc);
  const keyed = /^body\/\d+(?:\/sdtContent\/\d+)*/.exec(address)?.[0] ?? '';
  for (let head = keyed; head !== ''; head = head.replace(/(?:\/sdtContent)?\/\d+$/, '')) {
    const place = index.get(head);
    if (place !== undefined) return place + address.slice(head.length);
    if (head === BODY) break;
  }
  return address;
}

/** The place of each keyed block, by its address. */
function bodyKeyIndex(doc: WordDocumentModel): ReadonlyMap<string, string> {
  let index = keyIndexes.get(doc);
  if (index === undefined) {
    const places = new Map<string, string>();
    const visit = (container: XmlNode, keyed: string, positional: string) => {
      const keys = doc.blockKeys.lists.get(keyed) ?? [];
      let ordinal = 0;
      parsedTree.each(container, (element, at) => {
        const own = childAddress(keyed, keys[ordinal++] ?? at);
        const place = childAddress(positional, at);
        places.set(own, place);
        const content = contentOf(parsedTree, element);
        if (content) visit(content, controlContent(own), controlContent(place));
      });
    };
    const body = child(doc.package.xml(doc.part), 'body');
    if (body) visit(body, BODY, BODY);
    keyIndexes.set(doc, (index = places));
  }
  return index;
}
