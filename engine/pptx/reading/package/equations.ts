// Finds the stored markup of equations, which their editor takes apart itself.
import { type NativeElement, rootElement } from '#pptx/stored/markup/element.ts';

/** The equations of each shape by its id, in the order of its text, as Office Math markup. */
export function readEquations(part: string): ReadonlyMap<string, readonly string[]> {
  const found = new Map<string, string[]>();
  if (!part.includes('oMath')) return found;
  try {
    collect(rootElement(part), undefined, part, found);
  } catch {
    // A damaged part shows its equations as plain characters.
  }
  return found;
}

function collect(
  element: NativeElement,
  shape: string | undefined,
  part: string,
  found: Map<string, string[]>,
): void {
  if (element.localName === 'Fallback') return;
  if (element.localName === 'm' && shape !== undefined && isTextMath(element)) {
    const markup = part.slice(element.openingEnd, element.closingStart).trim();
    found.set(shape, [...(found.get(shape) ?? []), markup]);
    return;
  }
  const own = element.localName === 'sp' ? shapeIdOf(element) : shape;
  for (const child of element.children) collect(child, own, part, found);
}

/** `m` also names a matrix inside an equation; the element meant here holds the equation. */
function isTextMath(element: NativeElement): boolean {
  return element.children.some(child => child.localName.startsWith('oMath'));
}

function shapeIdOf(shape: NativeElement): string | undefined {
  const properties = shape.children[0]?.children.find(child => child.localName === 'cNvPr');
  return (
    properties &&
    /\sid\s*=\s*["'](\d+)["']/.exec(properties.xml.slice(0, properties.openingEnd - properties.start))?.[1]
  );
}
