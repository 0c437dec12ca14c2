// Objects that a slide holds twice: as new programs see them, and as a copy for older ones.
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { childrenIn, onlyChildIn } from '#pptx/stored/markup/vocabularies.ts';
import { idIn, isShapeElement, shapeIdOf } from './identity.ts';

/** An object in alternate content. */
export interface AlternateObject {
  readonly content: NativeElement;
  /** The object that edits work on; of ink it is the picture that stands for it. */
  readonly frame: NativeElement;
  readonly id: string;
  /** The copy for older programs; of ink it is `frame`, and not named here. */
  readonly fallback?: NativeElement;
  /** The ink itself. */
  readonly contentPart?: NativeElement;
}

/** The object that an `mc:AlternateContent` holds; nothing when it could be understood in two ways. */
export function alternateContentObject(content: NativeElement): AlternateObject | undefined {
  const choice = onlyChildIn(content, 'mc', 'Choice');
  const fallbacks = childrenIn(content, 'mc', 'Fallback');
  if (choice === undefined || fallbacks.length > 1) return undefined;
  const objects = childrenIn(choice, 'p');
  const [object] = objects;
  if (object === undefined || objects.length > 1) return undefined;
  const copies = fallbacks[0]?.children ?? [];
  const [copy] = copies;
  const copyId = copy && isShapeElement(copy) ? shapeIdOf(copy) : undefined;
  if (copies.length > 1 || (copy !== undefined && copyId === undefined)) return undefined;
  if (object.localName === 'contentPart') {
    const ink = inkId(object);
    const same = copyId !== undefined && ink !== undefined && Number(ink) === Number(copyId);
    return same ? { content, frame: copy!, id: copyId, contentPart: object } : undefined;
  }
  const id = isShapeElement(object) ? shapeIdOf(object) : undefined;
  if (id === undefined) return undefined;
  return { content, frame: object, id, ...(copy && { fallback: copy }) };
}

/** The identity element of ink, which has a vocabulary of its own. */
function inkIdentity(contentPart: NativeElement): NativeElement | undefined {
  return onlyChildIn(onlyChildIn(contentPart, 'p14', 'nvContentPartPr'), 'p14', 'cNvPr');
}

function inkId(contentPart: NativeElement): string | undefined {
  return idIn(inkIdentity(contentPart));
}
