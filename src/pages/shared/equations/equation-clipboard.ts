// The clipboard while the caret is in an equation: parts of formulas, as markup and as text.
import { create } from '#core/lossless/edit.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { nodesBetween } from '#math/edit/apply-edit.ts';
import { equationAttribute, equationHtml } from '#math/edit/carried-math.ts';
import { MathPlaces } from '#math/edit/places.ts';
import { linearText } from '#math/input/linear-text.ts';
import { type ClipboardContent, readClipboard, writeClipboard } from '#pages/shared/clipboard/clipboard.ts';
import type { EquationHost } from './equation-editor.ts';
import { mathSyntax } from './equation-syntax.ts';

/** Answers a clipboard event; `false` where no equation is open. */
export function takeEquationClipboard(host: EquationHost, event: ClipboardEvent): boolean {
  if (!host.equation) return false;
  event.preventDefault();
  if (event.type === 'paste') void readClipboard(event).then(content => pasteInEquation(host, content));
  else void copyFromEquation(host, event.type === 'cut');
  return true;
}

export async function copyFromEquation(host: EquationHost, isCut: boolean): Promise<void> {
  const { equation } = host;
  if (!equation?.selection.anchor) return;
  const { zone, selection } = equation;
  const nodes = nodesBetween(new MathPlaces(zone).between(selection.anchor!, selection.focus));
  const copied = parseXmlText(serialize(create(zone.name, {}, nodes)));
  if (isCut) host.write({ delete: 'back' });
  await writeClipboard({ text: linearText(copied), html: equationHtml(copied) });
}

export function pasteInEquation(host: EquationHost, { html, text }: ClipboardContent): void {
  const markup = html && equationAlone(html);
  if (markup) host.write({ paste: markup });
  else if (text) host.write({ insert: text, syntax: syntaxOf(text) });
}

/** The markup of the equation that was copied, if nothing else was. */
export function equationAlone(html: string): string | undefined {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const [only, ...others] = body.querySelectorAll(`[${equationAttribute}]`);
  const isAlone = only && others.length === 0 && body.textContent?.trim() === only.textContent?.trim();
  return (isAlone && only.getAttribute(equationAttribute)) || undefined;
}

/** LaTeX from elsewhere is known by its commands. */
const syntaxOf = (text: string) =>
  /\\(?:frac|sqrt|begin|left|sum|int|text)\b/.test(text) ? 'latex' : mathSyntax();
