// Pictures, clips and PDF files are shown from where they lie: pages get an address and read as much as they show, so that
// a film of any length plays at once.
import type { DocumentRecord } from '#main/documents/registry/document-record.ts';
import type { DocumentRegistry } from '#main/documents/registry/document-registry.ts';
import { convertedImage, needsConversion } from '#main/files/picked/converted-image.ts';
import { lowerExtension, pictureTypes } from '#main/files/picked/file-types.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import type { SchemeRequest, Schemes } from '#shell/shell.ts';

const fileScheme = 'kestro-file';

export class StreamedFiles {
  readonly #schemes: Schemes;
  readonly #registry: DocumentRegistry;

  constructor(schemes: Schemes, registry: DocumentRegistry) {
    this.#schemes = schemes;
    this.#registry = registry;
    schemes.handle(fileScheme, request => this.#answer(request));
  }

  /** What a viewer needs of a document; nothing for files that no viewer shows. */
  async contentOf(doc: DocumentRecord): Promise<Pick<OpenedDocument, 'bytes' | 'address'>> {
    const { docId, filePath, kind, revision, name } = doc;
    if (filePath === null || kind === 'binary') return {};
    const converted = needsConversion(filePath) ? await convertedImage(filePath) : null;
    if (converted) return { bytes: converted };
    // Viewers show the last part as the document's name.
    const address = `${fileScheme}://${docId}/${revision}/${encodeURIComponent(name)}`;
    return { address: this.#schemes.pageAddress(address) };
  }

  /** An address names an open document, never a path. */
  async #answer(request: SchemeRequest) {
    const { host: docId } = new URL(request.url);
    const doc = this.#registry.get(docId);
    if (!doc?.filePath) return { status: 404, body: 'No such document is open' };
    const answer = await this.#schemes.file(doc.filePath, request);
    const type = pictureTypes.get(lowerExtension(doc.filePath));
    const headers = {
      ...answer.headers,
      ...(type && { 'Content-Type': type }),
      // The file may change at any time; a drawing in it must not run anything.
      'Cache-Control': 'no-store',
      ...(type && {
        'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; img-src data:",
      }),
    };
    return { ...answer, headers };
  }
}
