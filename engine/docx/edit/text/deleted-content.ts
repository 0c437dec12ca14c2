// Content as a tracked deletion keeps it, so that rejecting the deletion brings it back.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import {
  documentName,
  hasLocalName,
  type LosslessNode,
  localName,
  sameNamespace,
} from '#core/lossless/node.ts';
import { escapeText } from '#core/xml/entities.ts';

/** A copy whose text and field instructions are marked as deleted; an equation stays as it is. */
export function deletedContent(node: LosslessNode, prefix: string): LosslessNode {
  const copy = hasLocalName(node, 'fldSimple') ? complexField(node, prefix) : cloneTree(node);
  if (!/^oMath/.test(localName(node))) markDeleted(copy);
  return copy;
}

function markDeleted(node: LosslessNode): void {
  if (hasLocalName(node, 't')) rename(node, 'delText');
  else if (hasLocalName(node, 'instrText')) rename(node, 'delInstrText');
  // A text box goes as a whole, with its text as it is.
  for (const each of elements(node)) if (!hasLocalName(each, 'txbxContent')) markDeleted(each);
}

function rename(node: LosslessNode, local: string): void {
  const name = sameNamespace(node, local);
  node.open = `<${name}${node.open.slice(node.name.length + 1)}`;
  if (node.close !== '') node.close = `</${name}>`;
  node.name = name;
}

/** A simple field as runs from its beginning to its end, which a tracked change can hold. */
export function complexField(field: LosslessNode, prefix: string): LosslessNode {
  const mark = (type: string, more: Readonly<Record<string, string>> = {}) =>
    create(`${prefix}:r`, {}, [create(`${prefix}:fldChar`, { [`${prefix}:fldCharType`]: type, ...more })]);
  const states = ['fldLock', 'dirty'].flatMap(name => {
    const value = attribute(field, name);
    return value === undefined ? [] : [[`${prefix}:${name}`, value]];
  });
  const code = create(`${prefix}:instrText`, { 'xml:space': 'preserve' }, [
    escapeText(attribute(field, 'instr') ?? ''),
  ]);
  const children = [
    mark('begin', Object.fromEntries(states)),
    create(`${prefix}:r`, {}, [code]),
    mark('separate'),
    ...elements(field).map(cloneTree),
    mark('end'),
  ];
  return { name: documentName, open: '', close: '', children };
}
