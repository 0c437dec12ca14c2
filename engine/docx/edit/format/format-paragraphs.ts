// Changes how the selected paragraphs are set.
import { opened } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { ParagraphChange } from './paragraph-changes.ts';
import { trackParagraph } from './tracked-format.ts';

/**
 * The changes run in the order given, each on what the one before left, and together they make one
 * tracked change per paragraph.
 */
export const formatParagraphs =
  (...changes: readonly ParagraphChange[]): WordCommand =>
  edit => {
    changeParagraphs(edit, properties => {
      for (const change of changes) change(properties, edit.prefix);
    });
    return undefined;
  };

/** Calls `change` with the properties of each selected paragraph, and its index; the change is tracked. */
export function changeParagraphs(
  edit: WordEdit,
  change: (properties: LosslessNode, paragraph: number) => void,
): void {
  for (const { paragraph } of selectedParts(edit.document, edit.selection)) {
    // A paragraph without properties gets an empty `pPr` here, so `change` can rely on having one.
    const properties = opened(ensure(edit.paragraph(paragraph), `${edit.prefix}:pPr`));
    // Tracking has to start before `change`, while the properties still hold the earlier settings;
    // `settle` then closes it once the new ones are in place.
    const settle = trackParagraph(edit, properties, edit.trackFormats);
    change(properties, paragraph);
    settle();
  }
}
