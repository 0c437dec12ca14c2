// Variables such as {{customer}} in the text of slides that serve as a template, and values in their place.
import { opened } from '#core/lossless/edit.ts';
import { walk } from '#core/lossless/find.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { decodeSlideXmlEntities, escapeText } from '#core/xml/entities.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { sanitizeXmlText } from '#pptx/stored/markup/text.ts';
import { LazyPartMap } from '#pptx/stored/package/lazy-part-map.ts';
import { writePackage } from '#pptx/stored/package/write-package.ts';

/** A stretch of a paragraph's text, as one run holds it. */
interface TextNode {
  readonly node: LosslessNode;
  readonly text: string;
  /** In the paragraph's whole text. */
  readonly start: number;
  readonly end: number;
}

export interface VariableMatch {
  readonly start: number;
  readonly end: number;
  readonly name: string;
}

/** Labels of the template itself, which nobody fills. */
const ownLabel = 'template-label:';

/** The variables of a text, in order. */
function variableMatches(text: string): VariableMatch[] {
  return Array.from(text.matchAll(/\{\{([^{}]*)\}\}/g), match => ({
    start: match.index,
    end: match.index + match[0].length,
    name: match[1]!.trim(),
  })).filter(({ name }) => name !== '' && !name.startsWith(ownLabel));
}

function textNodesInParagraph(paragraph: LosslessNode): TextNode[] {
  let end = 0;
  return walk(paragraph, 't').map(node => {
    const text = decodeSlideXmlEntities(node.children.map(serialize).join(''));
    const start = end;
    end += text.length;
    return { node, text, start, end };
  });
}

const wholeText = (nodes: readonly TextNode[]) => nodes.map(({ text }) => text).join('');

/** Puts values into a paragraph and tells how many. Each stands where its variable began, and looks as that did. */
function replaceVariablesInParagraph(
  paragraph: LosslessNode,
  replacements: ReadonlyMap<string, string>,
): number {
  const nodes = textNodesInParagraph(paragraph);
  const matches = variableMatches(wholeText(nodes)).filter(({ name }) => replacements.has(name));
  if (matches.length === 0) return 0;
  for (const { node, text, start, end } of nodes) {
    let next = '';
    let at = start;
    for (const match of matches) {
      if (match.end <= start || match.start >= end) continue;
      next += text.slice(at - start, Math.max(at, match.start) - start);
      if (match.start >= start) next += replacements.get(match.name);
      at = Math.min(end, match.end);
    }
    next += text.slice(at - start);
    if (next !== text) opened(node).children = [escapeText(sanitizeXmlText(next))];
  }
  return matches.length;
}

/** The names of all variables on the slides, in the order in which they are first met. */
export function extractPptxWorkflowVariables(file: Uint8Array): string[] {
  const builder = new PptxBuilder(new LazyPartMap(file));
  const names = builder
    .getSlidePartPaths()
    .flatMap(path =>
      walk(parseLossless(builder.getPartXml(path) ?? ''), 'p').flatMap(paragraph =>
        variableMatches(wholeText(textNodesInParagraph(paragraph))).map(({ name }) => name),
      ),
    );
  return [...new Set(names)];
}

export interface FilledTemplate {
  readonly pptx: Uint8Array;
  readonly replacementCount: number;
}

/** The presentation with values in the place of its variables; those without a value stay as they are. */
export function replacePptxWorkflowVariables(
  file: Uint8Array,
  values: Readonly<Record<string, string>>,
): FilledTemplate {
  const replacements = new Map(
    Object.entries(values).flatMap(([name, value]) => (name.trim() ? [[name.trim(), String(value)]] : [])),
  );
  if (replacements.size === 0) return { pptx: file, replacementCount: 0 };
  const parts = new LazyPartMap(file);
  const builder = new PptxBuilder(parts);
  let replacementCount = 0;
  for (const path of new Set(builder.getSlidePartPaths())) {
    const slide = parseLossless(builder.getPartXml(path) ?? '');
    const counts = walk(slide, 'p').map(each => replaceVariablesInParagraph(each, replacements));
    const count = counts.reduce((sum, each) => sum + each, 0);
    if (count > 0) builder.setPartXml(path, serialize(slide));
    replacementCount += count;
  }
  return { pptx: replacementCount > 0 ? writePackage(parts) : file, replacementCount };
}
