// What the file holds of an open document, and how the rest is handed over to be saved.

import {
  type DocumentProperties,
  readDocumentProperties,
} from '#core/document-properties/package-properties.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { withoutNames } from '#core/save-stamp/anonymous.ts';
import { DocumentStamps } from '#core/save-stamp/document-stamps.ts';
import { removesPersonalInformation } from '#core/save-stamp/personal-information.ts';
import { packageForSaveInSlices } from '#docx/edit/save/package-for-save.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { savedFile } from '#pages/shared/editor/saved-file.ts';
import { VersionsBeingSaved } from '#pages/shared/editor/versions-being-saved.ts';
import { userName } from '#pages/shared/settings/settings.ts';
import type { SavePayload } from '#shared/documents/documents.ts';

/** Copies against a crash are made while somebody types: their steps wait until keys and painting are done. */
const idle = () => new Promise<void>(resume => requestIdleCallback(() => resume(), { timeout: 200 }));

export class SavedWork {
  /** The file as it was opened: what is still the same needs nothing when it is saved. */
  #opened: OfficePackage;
  #saved: WordDocumentModel;
  #generation = 0;
  readonly #handedOver = new VersionsBeingSaved<WordDocumentModel>();
  readonly #stamps = new DocumentStamps();

  constructor(opened: OfficePackage, model: WordDocumentModel) {
    this.#opened = opened;
    this.#saved = model;
  }

  /** Rises with each edit, undo, redo and reload. */
  get generation(): number {
    return this.#generation;
  }

  edited(): void {
    this.#generation++;
  }

  /** What is shown of the same file may come to differ, such as numbers that follow an edit. */
  isUnsaved(model: WordDocumentModel): boolean {
    return model.package !== this.#saved.package;
  }

  /** The document for a save, whose end `saved` tells. */
  handOver(model: WordDocumentModel): Promise<SavePayload> {
    this.#handedOver.handOver(this.#generation, model);
    return this.payload(model);
  }

  /** The document as it would be saved now; `pause` lets others work meanwhile. */
  async payload(model: WordDocumentModel, pause = idle): Promise<SavePayload> {
    const editGeneration = this.#generation;
    const { part } = model;
    const isUnsaved = this.isUnsaved(model);
    const stored = await packageForSaveInSlices(model.package, part, this.#opened, { yield: pause });
    const isNameless = removesPersonalInformation(stored, part);
    const named = isNameless ? withoutNames(stored) : stored;
    const written = isUnsaved ? this.#stamps.stamped(named, isNameless ? undefined : userName()) : named;
    return { editGeneration, ...savedFile(await written.toFile({ yield: pause })) };
  }

  saved(generation: number): void {
    this.#saved = this.#handedOver.saved(generation) ?? this.#saved;
    this.#stamps.saved();
  }

  /** What the document says of itself, its last save included. */
  properties(model: WordDocumentModel): DocumentProperties {
    return this.#stamps.told(readDocumentProperties(model.package));
  }

  /** Another program's version is shown instead. */
  reloaded(opened: OfficePackage, model: WordDocumentModel): void {
    this.#opened = opened;
    this.#saved = model;
    this.#generation++;
  }
}
