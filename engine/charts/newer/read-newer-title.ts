// The titles of newer chart parts and of their axes, whose texts may stand beside those of others.
import type { ChartTitle } from '#charts/model/looks.ts';
import type { ReadContext } from '#charts/read/looks.ts';
import { readTitle } from '#charts/read/texts.ts';
import { booleanAttr, child, textContent, type XmlNode } from '#core/xml/node.ts';
import type { SceneFont } from '#types/scene.ts';

/** `usual` is what a title shows that says nothing else. */
export function readNewerTitle(
  node: XmlNode | undefined,
  usual: { readonly text: string; readonly font: SceneFont },
  context: ReadContext,
): ChartTitle | undefined {
  const told = textContent(child(child(child(node, 'tx'), 'txData'), 'v'));
  const title = readTitle(node, { ...usual, text: told || usual.text }, context);
  return title && { ...title, overlay: booleanAttr(node, 'overlay') ?? false };
}
