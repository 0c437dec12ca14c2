// Which of several forms of the same content is read.
import { attr, child, childElements, children, descendants, type XmlNode } from '#core/xml/node.ts';

/** Nobody draws these here: 3-D models, zooms, which show the slides that they lead to, and what add-ins show. */
const drawnByFallback = ['model3d', 'sldZm', 'sectionZm', 'summaryZm', 'webextensionref'];

const known = /schemas\.(?:microsoft|openxmlformats)\.|schemas-microsoft-com|purl\.oclc\.org/;

/** Whether a choice is for readers of something that only its writer knows. */
const isForeign = (alternate: XmlNode, choice: XmlNode): boolean =>
  attr(choice, 'Requires')
    .split(/\s+/)
    .map(prefix => choice.attributes[prefix] ?? alternate.attributes[prefix])
    .some(namespace => namespace !== undefined && !known.test(namespace));

/**
 * The elements that an `AlternateContent` stands for. Its first choice counts, but for ink, 3-D models, zooms and add-ins:
 * those are shown by the pictures that the file keeps for readers without them.
 */
export function chosenContent(alternate: XmlNode): XmlNode[] {
  const fallback = child(alternate, 'Fallback');
  const choices = children(alternate, 'Choice');
  const choice = choices.find(each => !isForeign(alternate, each)) ?? (fallback ? undefined : choices[0]);
  const elements = childElements(choice);
  const unreadable = elements.some(
    each =>
      each.name === 'contentPart' ||
      drawnByFallback.some(name => each.name === name || descendants(each, name).length > 0),
  );
  const chosen = elements.length === 0 || (unreadable && fallback) ? fallback : choice;
  const content = childElements(chosen);
  const [frame, picture] = [elements[0], content[0]];
  if (chosen !== choice && frame?.name === 'graphicFrame' && picture?.name === 'pic')
    frames.set(picture, frame);
  return expanded(content);
}

const frames = new WeakMap<XmlNode, XmlNode>();

/**
 * The frame of a 3-D model or zoom whose picture this is. Programs lock the picture, so that nobody changes it alone; what
 * may be done is written in the frame.
 */
export const frameBehind = (picture: XmlNode): XmlNode | undefined => frames.get(picture);

/** Elements with each `AlternateContent` among them replaced by what it stands for. */
export function expanded(elements: readonly XmlNode[]): XmlNode[] {
  return elements.flatMap(each => (each.name === 'AlternateContent' ? chosenContent(each) : [each]));
}

/** The first child of that name, also inside an `AlternateContent`. */
export function childInAny(parent: XmlNode | undefined, name: string): XmlNode | undefined {
  return (
    child(parent, name) ??
    children(parent, 'AlternateContent')
      .flatMap(chosenContent)
      .find(each => each.name === name)
  );
}
