// Rewrites one stored shape and leaves the rest of its slide as it is.
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { spliced } from '#pptx/stored/markup/splice.ts';
import { mirrorChanges, placedAs } from './mirror-fallback.ts';
import { missingDeclarations, withDeclarations } from './rescope.ts';
import { type ShapeOwner, spanOf } from './shape-index.ts';

/** Gives the new text of a shape for its old one; null removes the shape. */
export type ShapeWriter = (xml: string) => string | null;

/**
 * The slide's text with one of its shapes rewritten. The writer sees the shape as a text of its own, with every prefix
 * declared that it uses; the copy of the shape for older programs changes along.
 */
export function patchNativeShape(text: string, owner: ShapeOwner, writer: ShapeWriter): string {
  const { start, end } = spanOf(owner);
  const next = owner.alternate
    ? patchNativeAlternateContent(owner, writer)
    : patchScopedNativeShape(owner, writer);
  return text.slice(0, start) + (next ?? '') + text.slice(end);
}

/** A shape element's new text; null when the writer removes it. Fails when the writer loses the declarations it got. */
export function patchScopedNativeShape(
  { frame }: { readonly frame: Pick<NativeElement, 'name' | 'namespaces' | 'xml'> },
  writer: ShapeWriter,
): string | null {
  const xml = frame.xml;
  const declarations = missingDeclarations(xml, frame.namespaces);
  const written = writer(withDeclarations(xml, declarations));
  if (written === null || declarations === '') return written;
  const from = 1 + frame.name.length;
  if (!written.startsWith(`<${frame.name}${declarations}`)) {
    throw new Error('Native shape writer changed temporary namespace scope');
  }
  return written.slice(0, from) + written.slice(from + declarations.length);
}

/** The new text of the alternate content around a shape; null when the writer removes the shape. */
export function patchNativeAlternateContent(owner: ShapeOwner, writer: ShapeWriter): string | null {
  const { alternate, frame } = owner;
  if (alternate === undefined) throw new Error('The shape stands in no alternate content');
  const { content, fallback, contentPart } = alternate;
  const before = contentPart ? placedAs(contentPart.xml, frame.xml) : frame.xml;
  const { name, namespaces } = frame;
  const next = patchScopedNativeShape({ frame: { name, namespaces, xml: before } }, writer);
  if (next === null) return null;
  if (next === before) return content.xml;
  const splices = [{ element: frame, text: next }];
  for (const copy of [fallback, contentPart]) {
    if (copy !== undefined) splices.push({ element: copy, text: mirrorChanges(copy.xml, before, next) });
  }
  return spliced(
    content.xml,
    splices.map(({ element, text }) => ({
      start: element.start - content.start,
      end: element.end - content.start,
      text,
    })),
  );
}
