// Texts in stored markup that can be read and replaced where they stand.
import { escapeText } from '#core/xml/entities.ts';
import { opened } from './edit.ts';
import { textContent } from './find.ts';
import type { LosslessNode } from './node.ts';

/** A text that a person reads; it may be stored in several places. */
export interface StoredText {
  readonly text: string;
  readonly write: (text: string) => void;
}

export function setTextContent(element: LosslessNode, text: string): void {
  opened(element).children = text === '' ? [] : [escapeText(text)];
}

/** What these elements hold alike. */
export const storedIn = (elements: readonly LosslessNode[]): StoredText => ({
  text: elements[0] ? textContent(elements[0]) : '',
  write(text) {
    for (const element of elements) setTextContent(element, text);
  },
});
