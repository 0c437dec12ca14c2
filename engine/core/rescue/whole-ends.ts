// Text of a Word document that ends too soon: other programs refuse a table without a row, and a cell or note without a
// paragraph.
import { attribute } from '#core/lossless/attributes.ts';
import { anyLocalName, hasLocalName, type LosslessNode, tagPrefix } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';

/**
 * Each of these has to end with a paragraph. The body is handled apart: it gets one only after a
 * closing table, and an empty body stays empty.
 */
const needsParagraph = ['tc', 'footnote', 'endnote', 'comment', 'txbxContent', 'hdr', 'ftr'];
const inTables = ['tr', 'tc', 'sdt', 'customXml'];

const elementsOf = ({ children }: LosslessNode) => children.filter(each => typeof each !== 'string');

/**
 * Goes down the last child of each element and mends on the way back up, so that emptiness is
 * passed on: a row without a cell is dropped, and a table left without rows goes after it.
 */
export function completeEnd(node: LosslessNode): void {
  const last = elementsOf(node).at(-1);
  if (last) {
    completeEnd(last);
    const isEmptyTable =
      anyLocalName(last, ['tbl', 'tr']) && !elementsOf(last).some(each => anyLocalName(each, inTables));
    if (isEmptyTable) node.children = node.children.filter(each => each !== last);
  }
  if (anyLocalName(node, ['footnotes', 'endnotes'])) completeSeparators(node);
  // Looked up again, as the last child may just have been removed.
  const end = elementsOf(node).at(-1);
  const lacksParagraph = anyLocalName(node, needsParagraph)
    ? !end || !hasLocalName(end, 'p')
    : hasLocalName(node, 'body') && end !== undefined && hasLocalName(end, 'tbl');
  if (lacksParagraph) node.children.push(parseElement(`<${tagPrefix(node)}p/>`));
}

/** The lines above notes, which every document with notes has. */
function completeSeparators(notes: LosslessNode): void {
  const prefix = tagPrefix(notes);
  const name = notes.name.slice(0, -1);
  const types = new Set(elementsOf(notes).map(note => attribute(note, `${prefix}type`)));
  const ids = new Set(elementsOf(notes).map(note => Number(attribute(note, `${prefix}id`))));
  const missing = ['separator', 'continuationSeparator'].filter(type => !types.has(type));
  for (const type of missing) {
    // The set gains each new number, so that the two notes differ: with 1 and 2 taken they get -1
    // and 0, with 0 and 1 taken -1 and 2.
    const id = [-1, 0, 1].find(each => !ids.has(each)) ?? Math.max(...ids) + 1;
    ids.add(id);
    const line = `<${prefix}p><${prefix}r><${prefix}${type}/></${prefix}r></${prefix}p>`;
    notes.children.push(
      parseElement(`<${name} ${prefix}type="${type}" ${prefix}id="${id}">${line}</${name}>`),
    );
  }
}
