// Where a person is in a document. Numbers are those of the documents' text views.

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
