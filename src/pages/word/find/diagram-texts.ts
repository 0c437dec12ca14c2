// The words in diagrams: a search finds them, and shows the diagram in which they stand.

import { walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { diagramDataIn } from '#docx/edit/objects/diagrams/diagram-commands.ts';
import { flattenInline, positioned } from '#docx/edit/text/inline-items.ts';
import { diagramFacts } from '#smartart/model/diagram-facts.ts';
import { type FoundText, findIn } from './searched-text.ts';

/** The place is that of the whole diagram. */
export interface FoundInDiagram extends FoundText {
  /** The id of the item that says it. */
  readonly item: string;
}

export function findInDiagrams(document: WordEditingDocument, pattern: RegExp): readonly FoundInDiagram[] {
  return document.paragraphs.flatMap((own, paragraph) => {
    if (walkShared(own.node, 'relIds').length === 0) return [];
    return positioned(flattenInline(own.node)).flatMap(({ node, start: offset, end }) =>
      itemsIn(document, node).flatMap(({ id, text }) =>
        findIn([{ ...own, text }], pattern, false).map(({ groups }) => ({
          start: { paragraph, offset },
          end: { paragraph, offset: end },
          groups,
          item: id,
        })),
      ),
    );
  });
}

function itemsIn(document: WordEditingDocument, run: LosslessNode) {
  const drawing = hasLocalName(run, 'drawing') ? run : walk(run, 'drawing')[0];
  // Those in text boxes are found there.
  const isOwn = drawing && walk(drawing, 'txbxContent').length === 0;
  const data = isOwn ? diagramDataIn(document, { drawing }) : undefined;
  if (data === undefined) return [];
  const { package: source } = document;
  return source.derived(data, 'diagram facts', () => diagramFacts(source.xml(data)))?.items ?? [];
}
