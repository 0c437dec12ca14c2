// The one element or attribute of a store that a control is bound to. Everything else that a path may ask for, and
// elements that hold others, are left alone: no text may take their place.
import { attributeEntries } from '#core/lossless/attributes.ts';
import { opened } from '#core/lossless/edit.ts';
import { elements, textContent } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';

export interface BindingTarget {
  /** From the store's tree to the element. */
  readonly path: TreePath;
  /** The qualified name of the attribute, where one is meant. */
  readonly attribute?: string;
}

/** Prefixes and their namespaces; "" is the default one. */
type Namespaces = ReadonlyMap<string, string>;

const step = /^(@?)(?:([\w.-]+):)?([\w.-]+)(?:\[(\d+)\])?$/;
const declaration = /xmlns:([\w.-]+)\s*=\s*(?:"([^"]*)"|'([^']*)')/g;

const declaredIn = (mappings: string): Namespaces =>
  new Map(Array.from(mappings.matchAll(declaration), ([, prefix, one, other]) => [prefix!, one ?? other!]));

function inScope(node: LosslessNode, outer: Namespaces): Namespaces {
  if (!node.open.includes('xmlns')) return outer;
  const own = attributeEntries(node).flatMap(([name, uri]): [string, string][] => {
    const prefix = /^xmlns(?::(.+))?$/.exec(name);
    return prefix ? [[prefix[1] ?? '', uri]] : [];
  });
  return new Map([...outer, ...own]);
}

const prefixOf = (name: string) => name.slice(0, Math.max(0, name.indexOf(':')));

/**
 * What a path such as `/ns0:properties[1]/ns0:title[1]` or `/a/@b` leads to; `mappings` bind its prefixes. Nothing where it
 * leads nowhere, or asks for more.
 */
export function bindingTarget(
  tree: LosslessNode,
  xpath: string,
  mappings: string,
): BindingTarget | undefined {
  const known = declaredIn(mappings);
  const steps = xpath.replace(/\/text\(\)$/, '').split('/');
  if (steps.shift() !== '' || steps.length === 0) return undefined;
  const path: LosslessNode[] = [];
  let scope: Namespaces = new Map();
  for (const [at, each] of steps.entries()) {
    const [, isAttribute, prefix, name, number = '1'] = step.exec(each) ?? [];
    const uri = prefix === undefined ? '' : known.get(prefix);
    if (name === undefined || uri === undefined) return undefined;
    const node = path.at(-1) ?? tree;
    if (isAttribute) {
      const found = attributeEntries(node).find(([own]) => {
        const ownPrefix = prefixOf(own);
        return own.slice(own.indexOf(':') + 1) === name && (ownPrefix ? scope.get(ownPrefix) : '') === uri;
      });
      return found && at === steps.length - 1 ? { path, attribute: found[0] } : undefined;
    }
    const next = elements(node).filter(
      child => localName(child) === name && (inScope(child, scope).get(prefixOf(child.name)) ?? '') === uri,
    )[Number(number) - 1];
    if (!next) return undefined;
    path.push(next);
    scope = inScope(next, scope);
  }
  const isPlain = path.at(-1)!.children.every(each => typeof each === 'string' && !each.includes('<'));
  return isPlain ? { path } : undefined;
}

export function targetValue({ path, attribute }: BindingTarget): string {
  const node = path.at(-1)!;
  return attribute === undefined
    ? textContent(node)
    : (attributeEntries(node).find(([name]) => name === attribute)?.[1] ?? '');
}

/** `node` is a copy of the target's element that may be written. An attribute keeps its own quotation marks. */
export function writeTarget(node: LosslessNode, { attribute }: BindingTarget, value: string): void {
  if (attribute === undefined) {
    opened(node).children = [escapeText(value)];
    return;
  }
  const written = new RegExp(`(\\s${attribute.replaceAll('.', '\\.')}\\s*=\\s*)(["'])[^]*?\\2`);
  const text = escapeXml(value).replaceAll("'", '&apos;');
  node.open = node.open.replace(written, (_, name: string, quote: string) => name + quote + text + quote);
}
