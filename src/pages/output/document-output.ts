// Export and Print for an editor that can lay out its pages: the commands, and the dialog that they open.
import { type ComponentType, createElement } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { ViewHost } from '#pages/shared/document-view.ts';
import { Store } from '#pages/shared/store.ts';
import { type ExportAnswer, mostPdfPages, type PrinterChoice } from '#shared/channels/export.ts';
import { IPC } from '#shared/channels.ts';
import type { OpenedDocument } from '#shared/documents/documents.ts';
import { failedExportText, textForPerson } from '#shared/text-for-person.ts';
import { UserFacingError } from '#types/errors.ts';
import { textLanguage, tr } from '#types/tr.ts';
import { OutputDialog } from './output-dialog.tsx';
import type { PageLayout, PrintedPages } from './printed-pages.ts';
import { type Destination, type Sending, sendPages } from './send-pages.ts';

export interface OutputSource {
  readonly document: () => Pick<OpenedDocument, 'docId' | 'name'>;
  /** Lays the document out for printing, in one of `layouts` where there are some. */
  readonly pages: (layout?: string) => Promise<PrintedPages>;
  /** The first is the usual one. */
  readonly layouts?: readonly PageLayout[];
  /** Fields for what else can be chosen of the pages; a change has them laid out anew. */
  readonly settings?: ComponentType<{ readonly changed: () => void }>;
  readonly host: Pick<ViewHost, 'notify' | 'showError' | 'ask' | 'keepUnsaved'>;
  /** `dialog` is another one now; the view makes a new state. */
  readonly changed: () => void;
}

export interface OutputState {
  readonly kind: 'export' | 'print' | 'mail';
  /** Nothing while the document is being laid out. */
  readonly pageCount?: number;
  readonly printers: readonly { readonly name: string; readonly isDefault: boolean }[];
  /** The chosen one of the source's layouts. */
  readonly layout?: string;
  /** Pages are on their way. */
  readonly isSending?: true;
}

export const outputCommands = commandTable(
  (output: DocumentOutput) => ({ output }),
  [
    {
      id: 'file.export',
      label: tr('Export…'),
      icon: 'DocumentPdf',
      run: ({ output }) => output.open('export'),
    },
    {
      id: 'file.print',
      label: tr('Print…'),
      icon: 'Print',
      shortcut: 'Mod+P Mod+Shift+F12',
      run: ({ output }) => output.open('print'),
    },
    {
      id: 'file.sendPdf',
      label: tr('Send as PDF…'),
      icon: 'Mail',
      run: ({ output }) => output.open('mail'),
    },
  ],
);

/** An editor puts `outputCommands` among its own, and `dialog` into the state of its view. */
export class DocumentOutput {
  readonly #source: OutputSource;
  /** How far the pages are that are on their way, from 0 to 1. */
  readonly progress = new Store(0);
  readonly #state = new Store<OutputState>({ kind: 'export', printers: [] });
  #pages: PrintedPages | undefined;
  #sending: AbortController | undefined;
  #dialog: ComponentType | undefined;
  #choices = 0;

  constructor(source: OutputSource) {
    this.#source = source;
  }

  /** Shown while the person chooses and while pages are on their way. */
  get dialog(): ComponentType | undefined {
    return this.#dialog;
  }

  readonly state = () => this.#state.state();
  readonly subscribe = (changed: () => void) => this.#state.subscribe(changed);

  async open(kind: OutputState['kind']): Promise<void> {
    kestro().message(IPC.preparePdfExport, {});
    this.#state.set({ kind, printers: [] });
    this.#show();
    try {
      const [pages, printers] = await Promise.all([
        this.#source.pages(),
        kind === 'print' ? kestro().request(IPC.printers, undefined) : [],
      ]);
      this.#pages = pages;
      kestro().message(IPC.preparePdfExport, { pages: pages.count });
      this.#state.update({ pageCount: pages.count, printers });
    } catch (error) {
      this.close();
      await this.#source.host.showError(error);
    }
  }

  #show(): void {
    this.#dialog = () => createElement(OutputDialog, { output: this });
    this.#source.changed();
  }

  /** Laid out as they are chosen now; nothing while that is under way. */
  get pages(): PrintedPages | undefined {
    return this.#pages;
  }

  /** A page couldn't be shown. */
  failed(error: unknown): void {
    void this.#source.host.showError(error);
  }

  get chosenLayout(): PageLayout | undefined {
    const { layout } = this.#state.state();
    return this.layouts.find(({ id }) => id === layout) ?? this.layouts[0];
  }

  get layouts(): readonly PageLayout[] {
    return this.#source.layouts ?? [];
  }

  get settings(): OutputSource['settings'] {
    return this.#source.settings;
  }

  /** Lays the document out anew; of several choices in a row the last one counts. */
  async choose(layout = this.#state.state().layout): Promise<void> {
    const choice = ++this.#choices;
    this.#pages = undefined;
    const { pageCount: _, ...state } = this.#state.state();
    this.#state.set({ ...state, ...(layout !== undefined && { layout }) });
    try {
      const pages = await this.#source.pages(layout);
      if (choice !== this.#choices) return;
      this.#pages = pages;
      this.#state.update({ pageCount: pages.count });
    } catch (error) {
      this.close();
      await this.#source.host.showError(error);
    }
  }

  /** Ends what is on its way. */
  close(): void {
    kestro().message(IPC.leavePdfExport, undefined);
    this.#sending?.abort();
    this.#sending = undefined;
    this.#pages = undefined;
    this.#dialog = undefined;
    this.#source.changed();
  }

  /** Writes a PDF. Its pages are on their way while the person chooses its file, and may then still choose otherwise. */
  async exportPages(pages?: readonly number[]): Promise<void> {
    if (await this.#refusesCount(pages)) return;
    const { docId, name } = this.#source.document();
    const target = kestro().request(IPC.choosePdf, { docId, suggestedName: name });
    const destination = target.then((answer): Destination | undefined =>
      answer.ok ? { kind: 'file', token: answer.token } : undefined,
    );
    await this.#send(destination, pages);
    const answer = await target;
    if ('error' in answer) await this.#source.host.showError(new UserFacingError(answer.error));
  }

  async print(choice: PrinterChoice, pages?: readonly number[]): Promise<void> {
    if (await this.#refusesCount(pages)) return;
    const title = this.#source.document().name;
    await this.#send({ kind: 'printer', choice: { ...choice, title } }, pages);
  }

  /** A PDF of the document as it stands goes to the person's mail program. */
  async mail(pages?: readonly number[]): Promise<void> {
    if (await this.#refusesCount(pages)) return;
    const { docId, name } = this.#source.document();
    await this.#send({ kind: 'mail', docId, name: `${name.replace(/\.[^. ]{1,5}$/, '')}.pdf` }, pages);
  }

  /** Said before anything is laid out. The dialog stays, so that fewer pages can be chosen. */
  async #refusesCount(pages: readonly number[] | undefined): Promise<boolean> {
    const count = pages?.length ?? this.#pages?.count ?? 0;
    if (count <= mostPdfPages) return false;
    const text = tr(
      "This print has {count} pages, more than this computer's {limit}-page PDF limit. Export a smaller page range or print area.",
      { count: count.toLocaleString(textLanguage()), limit: mostPdfPages.toLocaleString(textLanguage()) },
    );
    await this.#source.host.showError(new UserFacingError(text));
    return true;
  }

  /** Without a destination nothing comes of it, and the dialog stays. */
  async #send(
    chosen: Destination | Promise<Destination | undefined>,
    pages: readonly number[] | undefined,
  ): Promise<void> {
    const printed = this.#pages;
    if (!printed) return;
    this.#sending?.abort();
    const sending = new AbortController();
    this.#sending = sending;
    this.progress.set(0);
    const answered = this.#sendKept(printed, chosen, {
      signal: sending.signal,
      onProgress: progress => this.progress.set(progress),
      ...(pages && { pages }),
    }).catch(
      (error: unknown): ExportAnswer => ({
        ok: false,
        error: textForPerson(error, failedExportText()),
      }),
    );
    const destination = await chosen;
    if (!destination) sending.abort();
    if (!destination || sending.signal.aborted) return;
    this.#state.update({ isSending: true });
    const answer = await answered;
    if (sending.signal.aborted) return;
    this.#sending = undefined;
    this.close();
    if (answer.ok) {
      const name = answer.filePath.split(/[\\/]/).at(-1)!;
      // The mail program shows itself.
      if (destination.kind === 'file')
        this.#source.host.notify(tr('“{name}” was exported.', { name }), answer.filePath);
      else if (destination.kind === 'printer') this.#source.host.notify(tr('Sent to the printer.'));
    } else if ('error' in answer && answer.isMade) await this.#offerToSave(answer.error, printed, pages);
    else if ('error' in answer) await this.#source.host.showError(new UserFacingError(answer.error));
  }

  /** No mail program took the PDF: a person can still attach it by hand. */
  async #offerToSave(
    error: string,
    printed: PrintedPages,
    pages: readonly number[] | undefined,
  ): Promise<void> {
    const buttons = [tr('Save as PDF…'), tr('Cancel')];
    if ((await this.#source.host.ask({ message: error, buttons, isExpected: true })) !== 0) return;
    this.#pages = printed;
    const { isSending, ...state } = this.#state.state();
    this.#state.set({ ...state, kind: 'export' });
    this.#show();
    await this.exportPages(pages);
  }

  /** Nobody loses unsaved work to a machine that gives in under a large PDF. */
  async #sendKept(
    pages: PrintedPages,
    destination: Destination | Promise<Destination | undefined>,
    sending: Sending,
  ): Promise<ExportAnswer> {
    if (await this.#source.host.keepUnsaved()) return sendPages(pages, destination, sending);
    throw new UserFacingError(
      tr('The recovery copy could not be saved. Save the document before exporting.'),
    );
  }
}
