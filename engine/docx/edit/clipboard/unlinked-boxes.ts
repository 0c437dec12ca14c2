// Pasted text boxes leave their chain: the original ones go on showing its text.
import { attribute, attributeName, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';

/** A chain's first box keeps its text; the others, which only go on with it, are empty. `prefix` is that of the text. */
export function unlinkTextBoxes(node: LosslessNode, prefix: string): void {
  for (const each of elements(node)) {
    if (hasLocalName(each, 'linkedTxbx')) {
      const text = create(`${prefix}:txbxContent`, {}, [create(`${prefix}:p`)]);
      const box = create(each.name.replace('linkedTxbx', 'txbx'), {}, [text]);
      node.children[node.children.indexOf(each)] = box;
      continue;
    }
    if (hasLocalName(each, 'txbx') && attributeName(each, 'id')) removeAttribute(each, 'id');
    const style = hasLocalName(each, 'textbox') ? attribute(each, 'style') : undefined;
    if (style?.includes('mso-next-textbox'))
      setAttribute(each, 'style', style.replace(/;?mso-next-textbox:[^;]*/, ''));
    unlinkTextBoxes(each, prefix);
  }
}
