// Moves stored elements to places where other prefixes are bound.
import { escapeXml } from '#core/xml/entities.ts';
import { storedAttribute } from '#pptx/stored/markup/attributes.ts';
import { tagNameOf } from '#pptx/stored/markup/children.ts';
import type { Namespaces } from '#pptx/stored/markup/element.ts';
import { slideBindings } from './slide-root.ts';

/** The declarations that an element needs at a place where `bindings` hold, as text for its start tag. */
export function missingDeclarations(xml: string, own: Namespaces, bindings: Namespaces = {}): string {
  let text = '';
  for (const [prefix, namespace] of Object.entries(own)) {
    const name = prefix === '' ? 'xmlns' : `xmlns:${prefix}`;
    const needed = prefix !== 'xml' && bindings[prefix] !== namespace;
    if (needed && storedAttribute(xml, name) === undefined) text += ` ${name}="${escapeXml(namespace)}"`;
  }
  return text;
}

/** The element with text set right after its name. */
export function withDeclarations(xml: string, declarations: string): string {
  const at = 1 + (tagNameOf(xml)?.length ?? 0);
  return declarations === '' ? xml : xml.slice(0, at) + declarations + xml.slice(at);
}

/**
 * A fragment that keeps its meaning at a place where `bindings` hold. `own` are the bindings that the fragment counts
 * on where it comes from; the usual ones of slides when not given. Only prefixes that it uses are declared.
 */
export function scopeNativeFragment(
  xml: string,
  bindings: Namespaces,
  own: Namespaces = slideBindings,
): string {
  const used = Object.entries(own).filter(([prefix]) =>
    prefix === '' ? /<\/?[^\s:/>!?]+[\s/>]/.test(xml) : xml.includes(`${prefix}:`),
  );
  return withDeclarations(xml, missingDeclarations(xml, Object.fromEntries(used), bindings));
}
