// What a person looks at right now, as windows tell it to the agent. Numbers are those of the documents' text views.
import type { DocumentKind } from './documents.ts';

export interface DeckPlace {
  readonly kind: 'pptx';
  /** From 0. */
  readonly slideIndex: number;
  readonly slideCount: number;
  readonly selectedSlideIndexes: readonly number[];
  readonly selectedShapes: readonly {
    readonly id: number;
    readonly name: string;
    readonly text: string;
  }[];
  /** Somebody types in it. */
  readonly editingShapeId?: number;
}

export interface TextPlace {
  readonly kind: 'docx';
  readonly page: number;
  readonly pageCount: number;
  /** The caret's paragraph, and the first and last one that are selected. */
  readonly paragraph: number;
  readonly selection: { readonly first: number; readonly last: number };
  readonly selectedText: string;
}

export interface SheetPlace {
  readonly kind: 'xlsx';
  readonly sheet: string;
  readonly activeCell: string;
  readonly selection: readonly string[];
  readonly selectedObjects: readonly string[];
  readonly visible: string;
}

export type DocumentPlace = DeckPlace | TextPlace | SheetPlace;

export interface SeenDocument {
  readonly name: string;
  readonly filePath: string | null;
  readonly kind: DocumentKind;
  readonly focused: boolean;
  readonly dirty: boolean;
  readonly position?: DocumentPlace;
}

export interface UserView {
  /** The project's chat or files are in sight, or one of its documents is. */
  readonly projectShown: boolean;
  readonly documents: readonly SeenDocument[];
}
