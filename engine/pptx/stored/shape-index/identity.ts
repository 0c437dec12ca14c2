// Which elements of a slide are shapes, and how they are told apart.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { isElement, onlyChildIn } from '#pptx/stored/markup/vocabularies.ts';

/** Each shape element with the child that holds what isn't seen of it: its id, name and locks. */
const nonVisual: Readonly<Record<string, string>> = {
  sp: 'nvSpPr',
  pic: 'nvPicPr',
  grpSp: 'nvGrpSpPr',
  cxnSp: 'nvCxnSpPr',
  graphicFrame: 'nvGraphicFramePr',
};

/** Whether an element is a shape: a box, a picture, a group, a connector, or a frame around a chart or table. */
export function isShapeElement(element: NativeElement): boolean {
  return isElement(element, 'p') && Object.hasOwn(nonVisual, element.localName);
}

/** The `cNvPr` of a shape; nothing when it is missing, or when there are several. */
export function identityElement(shape: NativeElement): NativeElement | undefined {
  const wrapper = nonVisual[shape.localName];
  return wrapper === undefined ? undefined : onlyChildIn(onlyChildIn(shape, 'p', wrapper), 'p', 'cNvPr');
}

/** A shape's id; nothing when it can't be told. */
export function shapeIdOf(shape: NativeElement): string | undefined {
  return idIn(identityElement(shape));
}

/** The decoded id of an identity element. */
export function idIn(identity: NativeElement | undefined): string | undefined {
  const id = identity && storedAttribute(identity.xml, 'id');
  return id === undefined ? undefined : decodeSlideXmlEntities(id);
}
