// Blocks of another document, on their way into the edited one.

import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** Paragraphs and tables that are ready to stand in the edited document, with all that they need. */
export type PastedBlocks = (edit: WordEdit) => readonly LosslessNode[];
