// What the reading of a block depends on and leaves behind, so that a later read knows whether it would read the same.
import type { XmlNode } from '#core/xml/node.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { Diagnostic } from '#types/scene.ts';
import type { NumberingQuestion } from './numbering-replay.ts';

/** A field that a paragraph leaves open for the next ones. */
export interface OpenField {
  readonly id: number;
  readonly code: string;
  readonly separated: boolean;
}

/** What a block leaves to those after it; the same object as long as nothing changes. */
export interface StoryFlow {
  /** Ids of comments whose ranges are open. */
  readonly comments: readonly string[];
  readonly fields: readonly OpenField[];
}

/** Whether paragraphs would go on in the same fields. */
export const sameOpenFields = (a: readonly OpenField[], b: readonly OpenField[]): boolean =>
  a.length === b.length &&
  a.every(({ id, code, separated }, index) => {
    const other = b[index]!;
    return id === other.id && code === other.code && separated === other.separated;
  });

export const noFlow: StoryFlow = Object.freeze({ comments: Object.freeze([]), fields: Object.freeze([]) });

/**
 * Something outside a block that its reading asked for: a note's label, whether a bookmark exists, a part's version,
 * the page of its section, a drawing's id, an older picture's number, the styles of a name. `never` never has the same
 * answer twice.
 */
export interface LookUp {
  readonly kind: 'label' | 'bookmark' | 'part' | 'page' | 'drawing' | 'pict' | 'style' | 'list' | 'never';
  readonly key: string | XmlNode;
  /** The part of the story that asked, and its name in references. */
  readonly storyPart: string;
  readonly source: string;
  readonly answer: unknown;
}

/** What the reading of a block asked, for a later read to find out whether it would read the same. */
export interface Asked {
  readonly lookUps: LookUp[];
  readonly questions: NumberingQuestion[];
}

/** What one read gathers and can be asked, as far as kept readings go by it. */
export interface TracedRead {
  readonly images: DrawingImage[];
  readonly textBoxes: DrawingTextBox[];
  readonly diagnostics: Diagnostic[];
  flow: StoryFlow;
  asked: Asked;
  /** What a question gives now. */
  find(question: Omit<LookUp, 'answer'>): unknown;
}
