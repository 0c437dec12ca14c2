// Asks whoever opens the presentation to look at it only.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart } from '#pptx/edit/shapes/edit-shape.ts';
import { settingsPart } from './settings-part.ts';

const uri = '{1BD7E111-0CB8-44D6-8891-C1BB2F81B7CC}';
const namespace = 'http://schemas.microsoft.com/office/powerpoint/2017/10/main';

/**
 * The constant is in upper case, so the file's uri is raised before comparing. An extension under
 * another uri counts as well if it holds an element with this local name, whatever the prefix.
 */
const isRecommendation = (extension: LosslessNode) =>
  attribute(extension, 'uri')?.toUpperCase() === uri ||
  elements(extension).some(each => localName(each) === 'readOnlyRecommended');

/**
 * Takes out each earlier recommendation before adding one, so asking twice leaves a single entry;
 * other extensions keep their order.
 */
export function recommendReadOnly(scope: EditScope, enabled: boolean): void {
  editPart(scope, settingsPart(scope, 'presProps'), root => {
    const list = first(root, 'extLst');
    const known = list ? elements(list, 'ext').filter(isRecommendation) : [];
    if (!enabled) {
      if (known.length > 0)
        list!.children = list!.children.filter(each => !known.includes(each as LosslessNode));
      return;
    }
    const told = create('p1710:readOnlyRecommended', { 'xmlns:p1710': namespace, val: 1 });
    const extension = create('p:ext', { uri }, [told]);
    // A new list goes in through `setChild`, which places it among the root's children; an
    // existing one keeps its place and gets the entry at its end.
    if (!list) setChild(opened(root), create('p:extLst', {}, [extension]));
    else {
      const others = opened(list).children.filter(each => !known.includes(each as LosslessNode));
      list.children = [...others, extension];
    }
  });
}
