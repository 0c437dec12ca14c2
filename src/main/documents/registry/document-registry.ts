// Every open document, by its id and by its file.
import { existsSync } from 'node:fs';
import { basename, dirname, join, sep } from 'node:path';
import type { FileContent } from '#core/zip/pieced-file.ts';
import { Signal } from '#shell/signal.ts';
import { AgentWrites } from './agent-writes.ts';
import type { DocumentRecord } from './document-record.ts';

export interface MovedDocument {
  readonly docId: string;
  readonly filePath: string;
  readonly name: string;
}

export class DocumentRegistry {
  readonly #docs = new Map<string, DocumentRecord>();
  readonly agentWrites = new AgentWrites();
  /** The files that open documents stand for are others now. */
  pathsChanged: () => void = () => {};
  readonly added = new Signal<DocumentRecord>();
  /** The document is gone or has other bytes: what was made of the old ones goes. */
  readonly bytesLeft = new Signal<string>();

  get(docId: string): DocumentRecord | undefined {
    return this.#docs.get(docId);
  }

  /** Whether this very record is open: after each wait a step asks this before it goes on. */
  holds(doc: DocumentRecord): boolean {
    return this.#docs.get(doc.docId) === doc;
  }

  byPath(path: string): DocumentRecord | undefined {
    return this.all().find(doc => doc.filePath === path);
  }

  /** In the order in which they were opened. */
  all(): readonly DocumentRecord[] {
    return [...this.#docs.values()];
  }

  add(doc: DocumentRecord): DocumentRecord {
    this.#docs.set(doc.docId, doc);
    this.pathsChanged();
    this.added.emit(doc);
    return doc;
  }

  close(docId: string): void {
    const doc = this.#docs.get(docId);
    if (!doc) return;
    this.#docs.delete(docId);
    this.bytesLeft.emit(docId);
    doc.memoryLease?.release();
    doc.memoryLease = undefined;
    this.pathsChanged();
  }

  /** Gives the document the file that a save wrote. */
  setPath(doc: DocumentRecord, filePath: string, openedPath?: string): void {
    if (filePath !== doc.filePath) doc.isOnlyRead = undefined;
    doc.filePath = filePath;
    doc.name = basename(filePath);
    doc.openedAs = openedPath && openedPath !== filePath ? { path: openedPath, filePath } : undefined;
    this.pathsChanged();
  }

  /** Follows a renamed file or folder; answers the documents that moved with it. */
  moved(from: string, to: string): readonly MovedDocument[] {
    const moved: MovedDocument[] = [];
    for (const doc of this.#docs.values()) {
      const path = doc.filePath;
      if (path === null || (path !== from && !path.startsWith(from + sep))) continue;
      const filePath = to + path.slice(from.length);
      doc.openedAs = followOpenedPath(doc.openedAs, path, filePath);
      doc.filePath = filePath;
      doc.name = basename(filePath);
      moved.push({ docId: doc.docId, filePath, name: doc.name });
    }
    if (moved.length > 0) this.pathsChanged();
    return moved;
  }

  /** The page has prepared its editor for this revision. */
  modelReady(docId: string, revision: number, fullyResident = false): void {
    const doc = this.#docs.get(docId);
    if (doc?.revision !== revision) return;
    doc.memoryLease?.modelReady(doc.kind === 'docx' || fullyResident);
  }

  /**
   * A presentation's unsaved edits move with its tab to another window, whose editor starts from `edited`.
   * The answer takes the move back, as long as nothing has changed the bytes since.
   */
  carryEdits(doc: DocumentRecord, edited: FileContent): () => void {
    if (doc.kind !== 'pptx' || edited === doc.bytes) return () => {};
    const { bytes, revision, generation, dirty, beganUnsaved } = doc;
    this.bytesLeft.emit(doc.docId);
    Object.assign(doc, {
      bytes: edited,
      revision: revision + 1,
      generation: (generation ?? 0) + 1,
      dirty: true,
      beganUnsaved: true,
    });
    return () => {
      if (doc.bytes !== edited) return;
      this.bytesLeft.emit(doc.docId);
      Object.assign(doc, { bytes, revision, generation, dirty, beganUnsaved });
    };
  }
}

/** A path through a link goes on being shown as long as it leads to the renamed file. */
function followOpenedPath(
  opened: DocumentRecord['openedAs'],
  from: string,
  to: string,
): DocumentRecord['openedAs'] {
  if (opened?.filePath !== from) return undefined;
  const path = join(dirname(opened.path), basename(to));
  return dirname(from) === dirname(to) && existsSync(path) ? { path, filePath: to } : undefined;
}
