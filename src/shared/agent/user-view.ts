// What a person looks at right now, as windows tell it to the agent. Numbers are those of the documents' text views.
import type { DocumentPlace } from '#shared/documents/document-place.ts';
import type { DocumentKind } from '#shared/documents/documents.ts';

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
