// The rules of a slide's style elements, and the custom properties in them.
import { parseStyle, type StyleMap } from './declarations.ts';
import { childElements, classesOf, type HtmlElement } from './html-tree.ts';

type Scope = Map<string, string>;

const declaration = /(?:^|[;{\s])(--[\w-]+)\s*:\s*([^;{}]*)/g;
/** A fallback may hold one pair of parentheses, such as a color. */
const usage = /var\(\s*(--[\w-]+)\s*(?:,((?:[^()]|\([^()]*\))*))?\)/gi;
const rule = /([^{}]+)\{([^{}]*)\}/g;
const documentScope = /^(?::root|html|body|\*)$/i;

const styleTexts = (html: string) =>
  Array.from(html.matchAll(/<style\b[^>]*>([\s\S]*?)<\/style>/gi), match => match[1]!)
    .join('\n')
    .replace(/\/\*[\s\S]*?\*\//g, '');

/** Adds the custom properties of a text to a scope; the first declaration of a name counts. */
function collectCssDeclarations(css: string, scope: Scope = new Map()): Scope {
  for (const [, name, value] of css.matchAll(declaration))
    if (!scope.has(name!) && value!.trim() !== '') scope.set(name!, value!.trim());
  return scope;
}

/** Values may name others, three steps deep; a use with neither value nor fallback stays. */
function substituteCssVariables(text: string, scopes: readonly Scope[]): string {
  let result = text;
  for (let pass = 0; pass < 3; pass++) {
    const next = result.replace(
      usage,
      (use, name: string, fallback?: string) =>
        scopes.find(scope => scope.has(name))?.get(name) ?? fallback?.trim() ?? use,
    );
    if (next === result) break;
    result = next;
  }
  return result;
}

function documentCssDeclarations(css: string): Scope {
  const scope: Scope = new Map();
  for (const [, selectors, body] of css.matchAll(rule))
    if (selectors!.split(',').some(selector => documentScope.test(selector.trim())))
      collectCssDeclarations(body!, scope);
  return scope;
}

/** The document with the values of its custom properties in their place. */
export function resolveCssVariables(html: string): string {
  const scope = documentCssDeclarations(styleTexts(html));
  if (scope.size === 0 && !html.includes('var(')) return html;
  const inScope = (text: string) => substituteCssVariables(text, [collectCssDeclarations(text), scope]);
  const resolved = html
    .replace(
      /(<style\b[^>]*>)([\s\S]*?)(<\/style>)/gi,
      (_, open: string, css: string, close: string) =>
        open + css.replace(/\{([^{}]*)\}/g, (_body, body: string) => `{${inScope(body)}}`) + close,
    )
    .replace(
      /(\sstyle\s*=\s*)(["'])([^"']*)\2/gi,
      (_, name: string, quote: string, value: string) => name + quote + inScope(value) + quote,
    );
  return substituteCssVariables(resolved, [scope]);
}

/** One element of a selector, and how it hangs together with the one before it. */
interface Compound {
  readonly tagName: string | undefined;
  readonly classes: readonly string[];
  readonly id: string | undefined;
  readonly position: string | undefined;
  readonly isChild: boolean;
}

/** Text or a box that a rule puts before or behind what an element holds. */
export type GeneratedPart = 'before' | 'after';

export interface CssRule {
  readonly selector: readonly Compound[];
  readonly part?: GeneratedPart;
  readonly weight: number;
  readonly style: StyleMap;
}

/** Rules by tags, classes, ids and what they lie in; those for states are passed over. */
export function parseCssRules(html: string): readonly CssRule[] {
  const rules: CssRule[] = [];
  for (const [, selectors, body] of styleTexts(html).matchAll(rule)) {
    const style = parseStyle(body!);
    for (const selector of selectors!.split(',')) {
      const [, whole = '', part] = /^(.*?)(?:::?(before|after))?$/s.exec(selector.trim())!;
      const read = readSelector(whole || '*');
      if (read) rules.push({ ...read, style, ...(part && { part: part as GeneratedPart }) });
    }
  }
  return rules.toSorted((one, other) => one.weight - other.weight);
}

const compound = /^(\*|[a-z][\w-]*)?((?:\.[\w-]+|#[\w-]+)*)(:first-child|:last-child|:nth-child\(\d+\))?$/i;

function readSelector(text: string): Pick<CssRule, 'selector' | 'weight'> | undefined {
  const selector: Compound[] = [];
  let isChild = false;
  for (const piece of text.replace(/\s*>\s*/g, ' > ').split(/\s+/)) {
    if (piece === '>') {
      isChild = true;
      continue;
    }
    const [whole, tag = '*', marks = '', position] = compound.exec(piece) ?? [];
    if (!whole) return undefined;
    const named = (mark: string) =>
      (marks.match(/[.#][\w-]+/g) ?? []).filter(each => each.startsWith(mark)).map(each => each.slice(1));
    selector.push({
      tagName: tag === '*' ? undefined : tag.toLowerCase(),
      classes: named('.'),
      id: named('#')[0],
      position,
      isChild,
    });
    isChild = false;
  }
  const weight = selector.reduce(
    (sum, { tagName, classes, id, position }) =>
      sum + (id ? 10_000 : 0) + (classes.length + (position ? 1 : 0)) * 100 + (tagName ? 1 : 0),
    0,
  );
  return selector.length > 0 ? { selector, weight } : undefined;
}

const isWritten = ({ tagName }: HtmlElement) => !tagName.startsWith('::');

function matches(element: HtmlElement, { tagName, classes, id, position }: Compound): boolean {
  if (tagName && tagName !== element.tagName) return false;
  if (id && id !== element.attrs.id) return false;
  const own = classesOf(element);
  if (!classes.every(each => own.includes(each))) return false;
  if (!position) return true;
  const siblings = element.parent ? childElements(element.parent).filter(isWritten) : [];
  const place = siblings.indexOf(element);
  if (position === ':last-child') return place === siblings.length - 1;
  return place === (position === ':first-child' ? 0 : Number(/\d+/.exec(position)![0]) - 1);
}

function isSelected(
  element: HtmlElement,
  selector: readonly Compound[],
  last = selector.length - 1,
): boolean {
  if (!matches(element, selector[last]!)) return false;
  if (last === 0) return true;
  for (let outer = element.parent; outer; outer = outer.parent) {
    if (isSelected(outer, selector, last - 1)) return true;
    if (selector[last]!.isChild) return false;
  }
  return false;
}

/** What the rules and its own attribute say of an element. */
export function mergedStyle(element: HtmlElement, rules: readonly CssRule[]): StyleMap {
  const style: StyleMap = {};
  for (const each of rules)
    if (!each.part && isSelected(element, each.selector)) Object.assign(style, each.style);
  return Object.assign(style, parseStyle(element.attrs.style ?? ''));
}

/** What the rules say of what stands before or behind an element's text. */
export function partStyle(element: HtmlElement, rules: readonly CssRule[], part: GeneratedPart): StyleMap {
  const style: StyleMap = {};
  for (const each of rules)
    if (each.part === part && isSelected(element, each.selector)) Object.assign(style, each.style);
  return style;
}
