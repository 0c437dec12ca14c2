// A mail merge in a window: the list, who of it gets a letter, and the record that shows.

import { kestro } from '#bridge/kestro.ts';
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { readLinkedFile } from '#core/linked-files/linked-file.ts';
import { textBody } from '#docx/edit/document/text-body.ts';
import type { AddressColumns } from '#docx/edit/merge/address-parts.ts';
import { picturesForAll } from '#docx/edit/merge/letters/named-pictures.ts';
import {
  mergeKind,
  mergeSettings,
  namesRecipients,
  type StoredMerge,
  withAddressColumns,
  withMergeKind,
  withMergeSettings,
  withPeople,
  withPreview,
} from '#docx/edit/merge/merge-settings.ts';
import { mergedStories, previewRecord } from '#docx/edit/merge/preview-record.ts';
import { markedAgain, markedRows, recipientMarks } from '#docx/edit/merge/recipient-marks.ts';
import { MergeCursor, type Recipients, recordsAfter } from '#docx/edit/merge/recipients.ts';
import { chosenAgain, chosenRows, type SortColumn, sortQuery } from '#docx/edit/merge/source-query.ts';
import { together } from '#docx/edit/session/together.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { PreviewPictures } from './preview-pictures.ts';
import { readRecipients, recipientSources } from './read-recipients.ts';

interface ChosenList {
  readonly name: string;
  readonly path: string;
  readonly bytes: Uint8Array;
}

export type MergeKind = 'letters' | 'directory';

export class MailMerge {
  readonly #view: WordEditor;
  #list: Recipients | undefined;
  /** The rows that take part, in their order. */
  #records: readonly number[] = [];
  #shown = 0;
  /** Nothing until somebody decides: a letter may have been saved with a record. */
  #isPreviewed: boolean | undefined;
  /** The file of the list, as it was read last. */
  #bytes: Uint8Array | undefined;
  /** That file wasn't there any more when it was looked for last. */
  #isGone = false;
  #kind: MergeKind | undefined;
  readonly #pictures: PreviewPictures;

  constructor(view: WordEditor) {
    this.#view = view;
    this.#pictures = new PreviewPictures(view);
  }

  /** That of the document, unless it isn't merged yet. */
  get kind(): MergeKind {
    return mergeKind(this.#view.session.document.model) ?? this.#kind ?? 'letters';
  }

  set kind(kind: MergeKind) {
    this.#kind = kind;
    this.#view.editOnce(tr('Start Mail Merge'), withMergeKind(kind));
    this.#view.tellFrameSoon();
  }

  /** Whether there is a list, or the document names one. */
  get hasList(): boolean {
    return this.#list !== undefined || namesRecipients(this.#view.session.document.model);
  }

  /** Makes the document one like any other again; its fields show their names. */
  async end(): Promise<void> {
    if (this.isPreviewed) await this.preview(false);
    this.#list = undefined;
    this.#records = [];
    this.#kind = undefined;
    this.#view.editOnce(tr('Normal Word Document'), withMergeSettings(undefined));
    this.#view.tellFrameSoon();
  }

  /** Says which columns hold the parts of an address. */
  match(columns: AddressColumns): void {
    const list = this.#list!;
    this.#list = { ...list, columns };
    this.#view.editOnce(tr('Match Fields'), withAddressColumns(columns, list.fields));
    this.refresh();
  }

  get list(): Recipients | undefined {
    return this.#list;
  }

  get records(): readonly number[] {
    return this.#records;
  }

  /** Which of the records shows, counted from 0. */
  get shown(): number {
    return this.#shown;
  }

  get isPreviewed(): boolean {
    return this.#isPreviewed ?? mergeSettings(this.#view.session.document.model)?.isPreviewed === true;
  }

  async choose(): Promise<void> {
    const file = await kestro().request(IPC.chooseRecipients, { docId: this.#view.docId });
    if (!file) return;
    if ('error' in file) throw new UserFacingError(file.error);
    const [front, ...others] = recipientSources(file.name, file.bytes);
    if (front === undefined || others.length === 0) {
      // The only sheet is named, too: the workbook may get others later.
      this.#takeFile(file, front?.table);
      return;
    }
    const choices = [front, ...others].map(({ table, label }) => ({ value: table, label }));
    const field = {
      id: 'sheet',
      label: tr('The recipients are on'),
      kind: 'choice',
      value: front.table,
      choices,
    } as const;
    openForm(this.#view, tr('Select Recipients'), [{ fields: [field] }], ({ sheet = front.table }) =>
      this.#takeFile(file, String(sheet)),
    );
  }

  #takeFile({ name, path, bytes }: ChosenList, table?: string): void {
    const list = readRecipients(name, bytes, table);
    const settings = { kind: this.kind, source: path, ...(table !== undefined && { table }) };
    const known = mergeSettings(this.#view.session.document.model)?.leftOut ?? new Set();
    const leftOut = markedAgain(known, list);
    // The new settings say nothing of a preview: it is noted again with the first record.
    this.#isPreviewed = this.isPreviewed;
    this.#view.editOnce(tr('Select Recipients'), withMergeSettings(settings, this.#view.addressedFrom));
    this.take(list);
    if (leftOut.size > 0) this.choosePeople(this.#records.filter(at => !leftOut.has(at)));
    const told = { count: this.#records.length, name, left: leftOut.size };
    this.#view.host.notify(
      leftOut.size > 0
        ? tr('{count} recipients in “{name}”; {left} are left out as before: see Edit Recipient List.', told)
        : tr('{count} recipients in “{name}”', told),
    );
  }

  take(list: Recipients): void {
    this.#list = list;
    this.select(list.rows.map((_, at) => at));
  }

  select(records: readonly number[]): void {
    this.#setRecords(records);
    if (this.isPreviewed) this.#show();
  }

  #setRecords(records: readonly number[]): void {
    this.#records = records;
    this.#shown = Math.min(this.#shown, Math.max(records.length - 1, 0));
    this.#view.tellFrameSoon();
  }

  /** Those who get a letter, in their order; the document keeps who doesn't. */
  choosePeople(records: readonly number[], sorted?: SortColumn): void {
    this.select(records);
    const query = sorted && sortQuery(this.#list!.name, sorted);
    this.#view.editOnce(tr('Edit Recipient List'), withPeople(this.#leftOut(), query));
  }

  /** The marks of those who get no letter. */
  #leftOut(): readonly string[] {
    const list = this.#list!;
    const chosen = new Set(this.#records);
    return recipientMarks(
      list,
      list.rows.flatMap((_, at) => (chosen.has(at) ? [] : at)),
    );
  }

  /** Reads the list that the document names, once the person agrees; the text stays as it is. */
  async findList(): Promise<void> {
    const stored = mergeSettings(this.#view.session.document.model);
    if (this.#list || !stored?.source) return;
    const file = await kestro().request(IPC.readMailMergeSource, {
      docId: this.#view.docId,
      target: stored.source,
    });
    if (!file) return;
    this.#list = { ...readRecipients(file.name, file.bytes, stored.table), columns: stored.columns };
    this.#chooseStored(stored);
  }

  /** Who was chosen when the document was saved. */
  #chooseStored({ query = '', leftOut, shown = 1 }: StoredMerge): void {
    const list = this.#list!;
    const rows = query === '' ? list.rows.map((_, at) => at) : chosenRows(query, list);
    if (!rows)
      this.#view.host.notify(
        tr('The filter of the recipients isn’t understood: all of them are chosen. See Edit Recipient List.'),
      );
    // Other programs know people by marks of their own.
    const { rows: marked, unknown } = markedRows(leftOut, list);
    if (unknown > 0)
      this.#view.host.notify(
        tr(
          'People who were left out of the letters aren’t found in the list ({count}). Leave them out again: Edit Recipient List.',
          { count: unknown },
        ),
      );
    this.#shown = shown - 1;
    this.#setRecords((rows ?? list.rows.map((_, at) => at)).filter(at => !marked.has(at)));
  }

  async preview(isOn: boolean): Promise<void> {
    if (isOn) await this.freshList();
    this.#pictures.forget();
    this.#isPreviewed = isOn;
    this.#show();
  }

  /** The list may have been corrected since the last record was shown, and the next person is meant. */
  async go(to: number): Promise<void> {
    const by = to - this.#shown;
    const isLast = by > 1 && to === this.#records.length - 1;
    if (this.isPreviewed) await this.freshList();
    const last = this.#records.length - 1;
    const at = isLast ? last : to === 0 ? 0 : this.#shown + by;
    this.#shown = Math.min(Math.max(at, 0), Math.max(last, 0));
    if (this.isPreviewed) this.#show();
    this.#view.tellFrameSoon();
  }

  /** New fields show the record that the others show; a letter that was just opened has its list read for it. */
  refresh(): void {
    if (!this.isPreviewed) return;
    if (this.#list) this.#show();
    else this.#view.do(this.findList().then(() => this.#show()));
  }

  /** A new one that stands at the record that shows, or would; nothing while the list isn't known. */
  cursor(): MergeCursor | undefined {
    return this.#list && new MergeCursor(this.#list, this.#records, this.#shown);
  }

  #show(): void {
    const stories = mergedStories(this.#view.session.document.model);
    // Headers show the record with which their page begins, whatever the text goes on to.
    const cursor = this.isPreviewed ? this.cursor() : undefined;
    const noted = withPreview(cursor && this.#shown);
    const record = previewRecord(cursor, this.#pictures.of);
    const edits = stories.map((story, at) => ({
      story,
      command: at === 0 ? together(record, noted) : record,
    }));
    this.#view.editStories(tr('Preview Results'), edits, 'preview');
    this.#view.do(this.#showPictures());
  }

  /** They follow the text of their record. */
  async #showPictures(): Promise<void> {
    const inAll = () =>
      picturesForAll(textBody(this.#view.session.document), { list: this.#list!, records: this.#records });
    if ((await this.#pictures.read(inAll)) && this.isPreviewed) this.#show();
  }

  /** As `needList`, with what its file says now: somebody may have corrected it meanwhile. */
  async freshList(): Promise<Recipients> {
    if (this.#list) await this.#readAgain();
    return this.needList();
  }

  /** Who was left out, the order and the record that shows stay; so does the list itself where its file is gone. */
  async #readAgain(): Promise<void> {
    const before = this.#list!;
    const stored = mergeSettings(this.#view.session.document.model);
    if (!stored?.source) return;
    const { docId } = this.#view;
    const file = await kestro().request(IPC.readMailMergeSource, { docId, target: stored.source });
    if (!file) this.#tellGone(before.name);
    this.#isGone = !file;
    if (!file || (this.#bytes && sameBytes(file.bytes, this.#bytes))) return;
    this.#bytes = file.bytes;
    const [known, shown] = [this.#leftOut(), this.#records[this.#shown]];
    this.#list = { ...readRecipients(file.name, file.bytes, stored.table), columns: before.columns };
    const { records: sameOnes, rows, lost } = recordsAfter(before, this.#list, this.#records);
    const earlier = { list: before, records: this.#records };
    const records = (stored.query && chosenAgain(stored.query, earlier, this.#list, rows)) || sameOnes;
    this.#shown = Math.max(0, shown === undefined ? 0 : records.indexOf(rows.get(shown) ?? -1));
    this.select(records);
    const leftOut = this.#leftOut();
    // The document goes on knowing those whose rows were corrected.
    if (stored.leftOut.size > 0 && leftOut.join() !== known.join())
      this.#view.editOnce(tr('Edit Recipient List'), withPeople(leftOut, stored.query));
    if (lost.length > 0) this.#tellLost(lost.map(at => before.rows[at]!));
  }

  /** Once, not at each record. */
  #tellGone(name: string): void {
    if (this.#isGone) return;
    this.#view.host.notify(
      tr(
        '“{name}” isn’t found any more: letters go by the list as it was read last. Choose it again: Mailings ▸ Select Recipients.',
        { name },
      ),
    );
  }

  #tellLost(rows: readonly (readonly string[])[]): void {
    const names = rows.slice(0, 5).map(row => row.slice(0, 3).join(' ').trim());
    this.#view.host.notify(
      tr(
        'People who were left out of the letters aren’t found in the list any more: {names}. See who gets one now: Edit Recipient List.',
        { names: [...names, ...(rows.length > 5 ? ['…'] : [])].join('; ') },
      ),
    );
  }

  /** The list that is chosen, or else the one that the document names. */
  async needList(): Promise<Recipients> {
    await this.findList();
    if (!this.#list) throw this.#unread();
    return this.#list;
  }

  #unread(): UserFacingError {
    const source = mergeSettings(this.#view.session.document.model)?.source;
    const name = source && readLinkedFile(source)?.name;
    return new UserFacingError(
      name
        ? tr(
            'The list “{name}” wasn’t read. If it was moved or renamed, choose it again: Mailings ▸ Select Recipients.',
            { name },
          )
        : tr('Choose the list first: Mailings ▸ Select Recipients.'),
    );
  }
}
