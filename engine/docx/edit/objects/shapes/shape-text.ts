// Room for text in shapes that were drawn without any.
import { attribute } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { type DrawingPlace, drawingCommand, findDrawing } from '#docx/edit/objects/find-drawing.ts';
import { declared } from '#docx/edit/objects/namespaces.ts';
import { withPrefix } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { languageBeside } from '#docx/edit/text/look-beside.ts';
import { contrastRatio } from '#drawing/colors/luminance.ts';

/** Lets text be written into a shape, in its middle. Nothing happens where there is text, or can't be any. */
export const makeRoomForText =
  (place: DrawingPlace): WordCommand =>
  edit => {
    const paragraph = edit.document.paragraph(place.paragraph)?.node;
    const content = paragraph && findDrawing(paragraph, place)?.content;
    // Room is added before anything is written into the shape; one that already has a text box is
    // left as it is.
    return content && !lacksText(content) ? undefined : addText(place)(edit);
  };

/**
 * A text box counts as text even when it is empty, and so does a later place in a chain.
 * Connectors can't hold text.
 */
const lacksText = (content: LosslessNode): boolean =>
  hasLocalName(content, 'wsp') &&
  !first(content, 'cNvCnPr') &&
  !first(content, 'txbx') &&
  !first(content, 'linkedTxbx');

const addText = (place: DrawingPlace): WordCommand =>
  drawingCommand(place, ({ content }, { document, prefix }) => {
    // Asked again here, because a place without a drawing content also gets this far.
    if (!content || !lacksText(content)) return;
    const language = first(languageBeside(document, { ...place, offset: 0 }));
    // Stands in the properties of the paragraph mark, as the new paragraph has no run yet that
    // could carry color and language.
    const says = `${isOnDark(content) ? '<w:color w:val="FFFFFF"/>' : ''}${language ? serialize(language) : ''}`;
    const look = says && `<w:rPr>${says}</w:rPr>`;
    const text = `<wps:txbx${declared('wps')}><w:txbxContent><w:p><w:pPr><w:jc w:val="center"/>${look}</w:pPr></w:p></w:txbxContent></wps:txbx>`;
    const { children } = opened(content);
    // The text box has to stand before `bodyPr`. Where that is missing, `indexOf` gives -1 and the
    // text box goes to the end.
    const body = children.indexOf(first(content, 'bodyPr')!);
    children.splice(body < 0 ? children.length : body, 0, parseElement(withPrefix(text, prefix)));
  });

/** Shapes with a style say there which color their letters have. */
function isOnDark(shape: LosslessNode): boolean {
  const color = first(first(first(shape, 'spPr'), 'solidFill'));
  // No plain fill means no dark ground, and a style names the color of the letters itself; in both
  // cases no color is written.
  if (!color || first(shape, 'style')) return false;
  const rgb = hasLocalName(color, 'srgbClr') ? attribute(color, 'val') : undefined;
  // White letters need a contrast of at least 3 with the fill: blue 4472C4 has about 4.7 and gets
  // them, yellow FFFF00 about 1.1 and doesn't. A color that isn't given as RGB counts as dark.
  return rgb === undefined || contrastRatio(`#${rgb}`, '#FFFFFF') >= 3;
}
