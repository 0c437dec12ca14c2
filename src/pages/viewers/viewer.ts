// Documents that are only shown: pictures, clips and PDF files. Each viewer fills one element; the frame gets
// the same few answers from all of them.
import { type DocumentView, type DocumentViewState, openingState } from '#pages/shared/document-view.ts';
import { Store } from '#pages/shared/store.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';

export interface Shown {
  readonly element: HTMLElement;
  /** The file's content came, or changed; the address lives until the next one. */
  show(address: string): void;
  shown?(visible: boolean): void;
  setZoom?(zoom: number): void;
}

export class Viewer implements DocumentView {
  readonly #shown: Shown;
  readonly #store: Store<DocumentViewState>;
  #converted = '';

  constructor(document: OpenedDocument, shown: Shown, store = new Store(openingState)) {
    this.#shown = shown;
    this.#store = store;
    this.#load(document);
  }

  readonly state = () => this.#store.state();
  readonly subscribe = (changed: () => void) => this.#store.subscribe(changed);

  mount(host: HTMLElement): void {
    host.append(this.#shown.element);
  }

  focus(): void {
    this.#shown.element.focus();
  }

  shown(visible: boolean): void {
    this.#shown.shown?.(visible);
  }

  setZoom(zoom: number): void {
    this.#shown.setZoom?.(zoom);
  }

  async save(): Promise<{ readonly editGeneration: number }> {
    return { editGeneration: 0 };
  }

  readonly copy = this.save;

  saved(): void {}

  async reloading(document: OpenedDocument): Promise<() => void> {
    return () => this.#load(document);
  }

  close(): void {
    this.#shown.element.remove();
    URL.revokeObjectURL(this.#converted);
  }

  /** Pictures that had to be converted come with their bytes; everything else is read from its file as it is shown. */
  #load({ bytes, address }: OpenedDocument): void {
    URL.revokeObjectURL(this.#converted);
    this.#converted = bytes ? URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>])) : '';
    this.#shown.show(address ?? this.#converted);
  }
}
