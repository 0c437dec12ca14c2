// What the chat asks of the window in which it stands.
import type { Store } from '#pages/shared/store.ts';
import type { WorkspaceSummary } from '#shared/agent/projects.ts';
import type { ArtifactPage } from '#shared/channels/agent/artifacts.ts';
import type { DocumentCopy } from '#shared/channels/media/uploads.ts';
import type { ChatPlace } from '#shared/chat/events.ts';

export interface FrontDocument {
  readonly docId: string;
  readonly name: string;
  /** Null before its first save. */
  readonly filePath: string | null;
}

export interface ChatWindow {
  /** The document in front, when one is shown. */
  readonly front: () => FrontDocument | undefined;
  /** Asks for a name where the document has none; false when it wasn't saved. */
  readonly save: (docId: string) => Promise<boolean>;
  /** `opening` brings a document; one that the person looks at stays in front. */
  readonly openBeside: (opening: () => Promise<void>) => Promise<void>;
  /** Shows a page that the agent made in a tab of its own. */
  readonly showPage: (page: ArtifactPage) => void;
  /** The document in front as it stands; nothing while all of it is saved. */
  readonly unsavedCopy: () => Promise<DocumentCopy | undefined>;
  readonly ask: (question: {
    readonly message: string;
    readonly detail?: string;
    readonly buttons: readonly string[];
    readonly isExpected?: boolean;
    readonly atEscape?: number;
  }) => Promise<number>;
  readonly askText: (question: {
    readonly message: string;
    readonly detail?: string;
    readonly text?: string;
    readonly buttons: readonly string[];
  }) => Promise<string | undefined>;
  readonly showError: (error: unknown) => void;
  readonly notify: (text: string) => void;
  readonly run: (command: string, value?: string) => void;
  readonly close: () => void;
  /** Shows the project's files at the left edge, or takes them away; keeps them up to date. */
  readonly files: {
    readonly toggle: (project: WorkspaceSummary) => void;
    readonly follow: (projects: readonly WorkspaceSummary[]) => void;
  };
  /** Gives the keys to the document. */
  readonly leave: () => void;
  /** A chat that is to be shown; taken away once it is. */
  readonly wanted: Store<ChatPlace | undefined>;
  /** Rises when something asks for the message box. */
  readonly asked: Store<number>;
  /** The chat can take what is typed. */
  shown(): void;
}
