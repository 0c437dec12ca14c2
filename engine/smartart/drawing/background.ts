// What lies behind the shapes of a diagram: its data keeps that, no drawing does.
import { child, childElements, type XmlNode } from '#core/xml/node.ts';
import { element } from '#smartart/model/element.ts';

/**
 * The drawing with the fill and the outline of the whole diagram behind its shapes; `size` is that of its frame in EMU.
 * Pictures are left out where the drawing names its own.
 */
export function withBackground(
  tree: XmlNode,
  data: XmlNode | undefined,
  size: { readonly width: number; readonly height: number },
  isOfData: boolean,
): XmlNode {
  const fill = childElements(child(data, 'bg')).find(
    ({ name }) => name.endsWith('Fill') && name !== 'noFill' && (isOfData || name !== 'blipFill'),
  );
  const line = child(child(data, 'whole'), 'ln');
  const hasLine = childElements(line).some(({ name }) => name.endsWith('Fill') && name !== 'noFill');
  if (!fill && !hasLine) return tree;
  const none = element('noFill');
  const place = element('xfrm', {}, [
    element('off', { x: 0, y: 0 }),
    element('ext', { cx: Math.round(size.width), cy: Math.round(size.height) }),
  ]);
  const form = element('prstGeom', { prst: 'rect' }, [element('avLst')]);
  const look = [fill ?? none, hasLine && line ? line : element('ln', {}, [none])];
  const names = element('nvSpPr', {}, [element('cNvPr', { id: 0, name: '' }), element('cNvSpPr')]);
  const behind = element('sp', {}, [names, element('spPr', {}, [place, form, ...look])]);
  return { ...tree, children: [behind, ...tree.children] };
}
