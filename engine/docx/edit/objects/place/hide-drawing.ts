// Floating drawings that somebody hides, and shows again.
import { attribute, removeAttribute, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import {
  type DrawingPlace,
  drawingCommand,
  drawingsIn,
  isFloating,
  olderPictures,
} from '#docx/edit/objects/find-drawing.ts';
import { olderName } from '#docx/edit/objects/older/older-names.ts';
import { setVmlStyle, vmlStyle } from '#docx/edit/objects/vml-style.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

/**
 * Hides a floating drawing, lists the hidden ones and shows them all again. Being hidden is stored
 * as an attribute of `docPr` in newer markup and as the `visibility` style in VML, and hiding sets
 * both where a drawing has both. The list names places by position in the paragraph, so they hold
 * only while its drawings keep their order.
 */
export const hideDrawing = (place: DrawingPlace): WordCommand =>
  drawingCommand(
    place,
    drawing => {
      const properties = first(drawing.position, 'docPr');
      if (!properties || !isFloating(drawing)) return;
      setAttribute(properties, 'hidden', '1');
      setVmlStyle(drawing.vml, { visibility: 'hidden' });
    },
    ({ shape }) => setVmlStyle(shape, { visibility: 'hidden' }),
  );

const isHidden = (node: LosslessNode) => /^(?:1|true)$/.test(attribute(node, 'hidden') ?? '');

/** The hidden drawings of the open story, by their names. */
export const hiddenDrawings = ({
  paragraphs,
}: WordEditingDocument): readonly { readonly place: DrawingPlace; readonly name: string }[] =>
  paragraphs.flatMap(({ node }, paragraph) => {
    // The search by place runs only in paragraphs that have a `pict` at all.
    const older =
      walkShared(node, 'pict').length > 0
        ? hiddenOlder(node).map(({ id, name }) => ({ place: { paragraph, id }, name }))
        : [];
    if (!walkShared(node, 'docPr').some(isHidden)) return older;
    const newer = [...drawingsIn(node)].flatMap(({ position }, at) => {
      const properties = first(position, 'docPr');
      if (!properties || !isHidden(properties)) return [];
      // The number counts the drawings that aren't hidden too: if only the third is hidden, its id
      // is #drawing@2.
      return [{ place: { paragraph, id: `#drawing@${at}` }, name: attribute(properties, 'name') ?? '' }];
    });
    return [...newer, ...older];
  });

/** Those that the older markup alone has, by their places in the paragraph. */
const hiddenOlder = (paragraph: LosslessNode) =>
  picturesIn(paragraph).flatMap(picture => {
    const at = olderPictures(paragraph, 'pict').indexOf(picture);
    return elements(picture).flatMap((shape, number) =>
      vmlStyle(shape).get('visibility') === 'hidden'
        ? [{ id: `#pict@${at}.${number}`, name: olderName(shape) }]
        : [],
    );
  });

/** Not those in text boxes, nor the versions that newer drawings have for older programs. */
const picturesIn = (node: LosslessNode): readonly LosslessNode[] =>
  elements(node).flatMap(each => {
    if (hasLocalName(each, 'pict')) return [each];
    return /^(?:txbxContent|Fallback)$/.test(localName(each)) ? [] : picturesIn(each);
  });

/**
 * Where the `pict` stands isn't checked here, whereas `picturesIn` passes over text boxes and
 * fallbacks.
 */
const hiddenShapes = (root: LosslessNode): readonly LosslessNode[] =>
  walkShared(root, 'pict').flatMap(picture =>
    picture.children.filter(
      (each): each is LosslessNode =>
        typeof each !== 'string' && vmlStyle(each).get('visibility') === 'hidden',
    ),
  );

export const showAllDrawings: WordCommand = edit => {
  for (const [index, { node }] of edit.document.paragraphs.entries()) {
    // Looks at the document's own nodes first, so that only paragraphs with something hidden are
    // asked for from the edit.
    if (!walkShared(node, 'docPr').some(isHidden) && hiddenShapes(node).length === 0) continue;
    // What is changed below is searched for again in this node, not taken from the test above.
    const paragraph = edit.paragraph(index);
    for (const { position, vml } of drawingsIn(paragraph)) {
      const properties = first(position, 'docPr');
      if (properties && isHidden(properties)) removeAttribute(properties, 'hidden');
      // Runs for each drawing of the paragraph, as the VML may be hidden where `docPr` isn't.
      setVmlStyle(vml, { visibility: 'visible' });
    }
    // Shapes that the loop has just shown no longer match; this reaches those that remain hidden.
    for (const shape of hiddenShapes(paragraph)) setVmlStyle(shape, { visibility: 'visible' });
  }
  return undefined;
};
