// Run properties that somebody hands over as markup.
import { first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { namespaceOf } from '#pptx/stored/markup/vocabularies.ts';
import { partXmlWellFormedError } from '#pptx/stored/markup/well-formed.ts';

/** Whether a text is one `a:rPr` element and nothing else, whole by itself but for the usual prefixes. */
export function isWellFormedRunProperties(xml: string): boolean {
  if (!/^<a:rPr[\s/>]/.test(xml) || !xml.endsWith('>')) return false;
  const bindings = `xmlns:a="${namespaceOf('a')}" xmlns:r="${namespaceOf('r')}"`;
  const whole = `<x ${bindings}>${xml}</x>`;
  if (partXmlWellFormedError(new TextEncoder().encode(whole)) !== undefined) return false;
  const { children } = parseLossless(xml);
  return children.length === 1;
}

/** The element that such a text holds. */
export function runPropertiesFrom(xml: string): LosslessNode {
  const properties = first(parseLossless(xml));
  if (properties === undefined || !hasLocalName(properties, 'rPr')) {
    throw new Error('Table text run rPrOverride must be one complete <a:rPr> element');
  }
  return properties;
}
