// Copying and pasting: with everything inside the application, as HTML and text with others.
import { sameBytes } from '#core/bytes/same-bytes.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { copiedDocument, documentOf } from '#docx/edit/clipboard/copied-document.ts';
import { pasteText } from '#docx/edit/clipboard/fill-cells.ts';
import { pasteMerged } from '#docx/edit/clipboard/looks/merge-formatting.ts';
import { pasteWeb, webBlocks } from '#docx/edit/clipboard/other-programs/paste-web.ts';
import {
  documentBlocks,
  isTableAlone,
  looksAlike,
  pasteAsItWas,
  pasteDocument,
  pasteTable,
} from '#docx/edit/clipboard/paste-document.ts';
import { pasteObjects } from '#docx/edit/clipboard/paste-objects.ts';
import { blanksAround, isWholeWords } from '#docx/edit/clipboard/word-blanks.ts';
import { isCaret, ordered } from '#docx/edit/document/positions.ts';
import { plainText } from '#docx/edit/document/selected-text.ts';
import { chosenIn, isInField } from '#docx/edit/forms/fill-text.ts';
import { insertChart } from '#docx/edit/objects/charts/chart-commands.ts';
import { insertPictures } from '#docx/edit/objects/pictures/new-picture.ts';
import { deleteDrawing, drawingsAlone } from '#docx/edit/objects/place/relocate-drawing.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { together } from '#docx/edit/session/together.ts';
import { cellPastes } from '#docx/edit/tables/commands/copied-cells.ts';
import { deleteSelected, isWholeColumns } from '#docx/edit/tables/commands/delete-selected.ts';
import { selectedCells } from '#docx/edit/tables/grid/table-at.ts';
import { cleanText } from '#docx/edit/typing/clean-text.ts';
import { deleteSelection } from '#docx/edit/typing/delete-text.ts';
import { typeText } from '#docx/edit/typing/type-text.ts';
import { readRtf } from '#docx/read/rich-text/read-rtf.ts';
import { packChart, unpackChart } from '#pages/charts/data/copied-chart.ts';
import { readyWorkbooks } from '#pages/charts/data/ready-workbooks.ts';
import {
  type ClipboardContent,
  followCopy,
  readClipboard,
  readClipboardText,
  writeClipboard,
} from '#pages/shared/clipboard/clipboard.ts';
import { PendingInput } from '#pages/shared/editor/pending-input.ts';
import {
  copyFromEquation,
  pasteInEquation,
  takeEquationClipboard,
} from '#pages/shared/equations/equation-clipboard.ts';
import { documentOfObjects } from '#pages/shared/objects/copied-elsewhere.ts';
import { newPicture, putReadable } from '#pages/shared/pictures/picked-pictures.ts';
import { selectedWorkbook } from '#pages/word/embedded/embedded-files.ts';
import { putWorksheet } from '#pages/word/embedded/word-worksheets.ts';
import type { WordEquations } from '#pages/word/equations/word-equations.ts';
import type { WordForms } from '#pages/word/forms/word-forms.ts';
import { pasteAsLink } from '#pages/word/objects/links/linked-paste.ts';
import { selectingPasted } from '#pages/word/objects/put-objects.ts';
import type { SelectedObjects } from '#pages/word/objects/selected-objects.ts';
import { shownText, showsEnd } from '#pages/word/typing/resting-places.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';
import { firstPicture, htmlWithPictures } from './html-with-pictures.ts';
import type { PasteCommands, PasteForm } from './paste-options.ts';
import { readWeb } from './read-web.ts';

interface PastedInto extends WordRooms {
  readonly equations: WordEquations;
  readonly forms: WordForms;
  readonly objects: SelectedObjects;
}

/**
 * A copy holds the same content in several forms, from the application's own bytes down to plain
 * text. Pasting takes the first form that fits the place, and goes through pending so that pastes
 * keep their order.
 */
export class WordClipboard {
  readonly #view: PastedInto;
  readonly pending = new PendingInput();
  /** What was cut, until something else is copied here. */
  #cut: Uint8Array | undefined;
  /** What was cut were columns of a table: they come as columns again. */
  #areColumns = false;

  constructor(view: PastedInto) {
    this.#view = view;
  }

  /** A key or the browser's menu asks; the event itself could carry only text. */
  take(event: ClipboardEvent): void {
    // An equation that takes the event deals with it completely, so nothing else may touch it.
    if (takeEquationClipboard(this.#view.equations, event)) return;
    // This has to happen while the event is being handled; after an await the browser would
    // already have done its own copy or paste.
    event.preventDefault();
    const copy = () => this.#copy(event.type === 'cut');
    // A copy or cut waits for pastes that are still on their way, so that it finds their text in
    // the document. A paste gets in line by itself.
    const done =
      event.type === 'paste' ? this.paste(event) : followCopy(Promise.resolve(this.pending.after(copy)));
    this.#view.do(done);
  }

  copy(cut: boolean): Promise<void> {
    return followCopy(this.#copy(cut));
  }

  /**
   * Everything is taken from the document and the selection before the cut changes them. The
   * clipboard is filled from those bytes while the edit is already made, and only the end waits
   * for it.
   */
  async #copy(cut: boolean): Promise<void> {
    const view = this.#view;
    if (view.equations.editor.isOpen) return copyFromEquation(view.equations, cut);
    const { document } = view.session;
    const { places } = view.objects;
    const objects = drawingsAlone(document, places);
    // With a mere caret and no object there is nothing to copy, and the clipboard keeps what it
    // has.
    if (isCaret(view.selection) && !objects) return;
    const item = objects ? view.objects.diagrams.copyItem(cut) : undefined;
    // Where copyItem answers something, the copy or cut is left to it.
    if (item) return item;
    const bytes = objects ? documentOf(document, [objects]) : copiedDocument(document, view.selection);
    // U+FFFC stands for an object within text and is taken out, as it means nothing in plain text.
    // Without any text left, #put offers no choice of looks.
    const text = plainText(
      document,
      view.selection,
      part => shownText(view, part),
      paragraph => showsEnd(view, paragraph),
    ).replaceAll('\uFFFC', '');
    const html = htmlWithPictures(bytes);
    const isWords = !objects && isWholeWords(document, ordered(view.selection));
    const chart = objects ? view.objects.charts.host.carry?.() : undefined;
    const worksheet = objects && selectedWorkbook(view);
    // Only the presence of words counts, not its byte: #put then fits the blanks around the pasted
    // words.
    const own = {
      word: bytes,
      ...(isWords && { words: new Uint8Array([1]) }),
      ...(worksheet && { worksheet }),
    };
    const picture = objects ? html.then(firstPicture) : undefined;
    // The chart may be there at once, later or not at all; Promise.all takes each of these.
    const written = Promise.all([chart, html, picture]).then(([carried, html, picture]) =>
      writeClipboard({
        text,
        html,
        ...picture,
        own: { ...own, ...(carried && { chart: packChart(carried) }) },
      }),
    );
    // A plain copy clears this, so that pasting it isn't taken for a move. Objects that were cut
    // aren't remembered here either.
    this.#cut = cut && !objects ? bytes : undefined;
    // The cells have to be found before the edit below, which removes them or what is in them.
    const cells = selectedCells(document, view.selection);
    this.#areColumns = cells !== undefined && isWholeColumns(cells);
    // The counterpart of the "here" that #put passes when the same bytes come back.
    if (this.#cut) view.edit(tr('Cut'), cells ? deleteSelected : deleteSelection, { moves: 'from' });
    else if (cut) view.edit(tr('Cut'), together(...places.toReversed().map(deleteDrawing)));
    await written;
  }

  paste(event?: ClipboardEvent, as?: PasteForm): Promise<void> {
    // The clipboard is asked right away, since the data of an event can be read only while it is
    // being handled; pending decides when the answer is put in.
    return this.pending.bring(readClipboard(event), content => this.#put(content, as));
  }

  /**
   * The order of the tests is the rule here: an open equation and a form field come first, then
   * charts, worksheets, objects and pictures, and at last formatted or plain text. Content with
   * own.word passes over those in the middle, because its document already holds them. Asking for
   * text alone passes over charts, worksheets and drawn objects.
   */
  async #put(
    { own = {}, html, rtf, text, picture, pictureSize, pictures }: ClipboardContent,
    as?: PasteForm,
  ): Promise<void> {
    const { equations } = this.#view;
    if (equations.editor.isOpen) {
      pasteInEquation(equations, { ...(html && { html }), ...(text && { text }) });
      return;
    }
    // A form field comes before all richer content, as it takes nothing but text.
    if (text && this.#fill(text)) return;
    const chart = own.word || as === 'text' ? undefined : unpackChart(own.chart);
    if (chart) {
      await readyWorkbooks();
      this.#view.edit(tr('Paste'), insertChart(chart));
      return;
    }
    if (own.worksheet && !own.word && as !== 'text')
      return putWorksheet(this.#view, tr('Paste'), own.worksheet);
    // A table of a slide comes as one.
    const isDrawn = !own.word && !own['slide-cells'] && as !== 'text';
    // Objects copied elsewhere in the application arrive as the bytes of a document, so that
    // pasteObjects can take them like any other.
    const drawn = isDrawn ? await documentOfObjects(own) : undefined;
    if (drawn) {
      const put = pasteObjects(new OfficePackage(drawn));
      selectingPasted(this.#view, () => this.#view.edit(tr('Paste'), put));
      return;
    }
    // Shapes of a slide also bring the text that stands in them.
    const isPicture = !text || (own.slides && isDrawn);
    // Programs often add a picture of the text they copy, so text goes before a picture, except
    // for the shapes of a slide.
    if (picture && !own.word && isPicture) {
      // The caret stands behind them: the next picture comes there.
      await putReadable(
        pictures ?? [picture],
        each => newPicture(each, pictureSize),
        read => this.#view.edit(tr('Paste'), insertPictures(read)),
      );
      return;
    }
    const isWords = own.words !== undefined;
    // Blanks are worked out when the command runs and not here: PasteOptions may undo another way
    // and run this one later.
    const plain: WordCommand = edit => {
      const clean = cleanText(text ?? '');
      const [before, after] = isWords ? blanksAround(edit, clean) : ['', ''];
      return pasteText(before + clean + after)(edit);
    };
    // The best form there is gets read and the others are left alone: own content, then HTML, then
    // RTF.
    const content = own.word ? [] : html ? await readWeb(html) : rtf ? readRtf(rtf) : [];
    if (!own.word && content.length === 0) {
      // Nothing that can be pasted must not take the place of what is selected.
      if (text) this.#view.edit(tr('Paste'), plain);
      return;
    }
    const source = own.word && new OfficePackage(own.word);
    const blocks = source ? documentBlocks(source) : webBlocks(content);
    const usual = source ? pasteDocument(source, isWords) : pasteWeb(content);
    // Only a document of the application can differ in its styles; web content has none to
    // compare.
    const isStyled = source && !looksAlike(this.#view.session.document.package, source);
    // If the styles differ, "styles" is the usual paste and "keep" brings the source's look along.
    // If they look alike, that choice would mean nothing, and "keep" is the usual paste. "keep"
    // must be there in both cases, because PasteOptions falls back on it.
    const commands = {
      ...(isStyled && { styles: usual }),
      keep: isStyled ? pasteAsItWas(source, isWords) : usual,
      merge: pasteMerged(blocks, isWords),
      text: plain,
      ...(source && this.#tableWays(source)),
    };
    // An object that was copied by itself has no text to choose a look for.
    const isMove = own.word !== undefined && sameBytes(own.word, this.#cut);
    // Columns return as columns only where nobody asked for a certain way and no cells or text are
    // selected to be replaced.
    const comesAsColumns = isMove && this.#areColumns && as === undefined && isCaret(this.#view.selection);
    const asUsual = isStyled ? 'styles' : 'keep';
    const way = comesAsColumns && 'columns' in commands ? 'columns' : (as ?? asUsual);
    // A link is offered only where a single table came from HTML or RTF; for own content the list
    // is empty.
    const areCells = content.length === 1 && content[0]?.kind === 'table';
    const link = () => pasteAsLink(this.#view);
    // With text, PasteOptions makes the edit and shows its button. Without text the usual way is
    // taken and the result selected, whatever was asked for.
    if (text)
      this.#view.pasteOptions.paste(way, {
        commands,
        ...(isMove && { moves: 'here' }),
        ...(areCells && { link }),
      });
    else selectingPasted(this.#view, () => this.#view.edit(tr('Paste'), usual));
  }

  /** A field of a form takes the text alone, as if it were typed; `false` elsewhere. */
  #fill(text: string): boolean {
    const { session, selection, forms } = this.#view;
    const { isInside, isOutside } = forms;
    const range = ordered(selection);
    // Text goes in where the selection lies in a field, or where chosenIn finds something to fill.
    // Otherwise nothing has changed, and the caller goes on with its own way of pasting.
    const isFilled = !isOutside && isInField(session.document, range, { isInside });
    if (!isFilled && !chosenIn(session.document, range)) return false;
    // Line breaks at the end are dropped, so "Anna\n" fills in "Anna"; those between lines stay.
    const line = cleanText(text).replace(/\n+$/, '');
    forms.typing(() => this.#view.edit(tr('Paste'), typeText(line, [], { isInside })));
    return true;
  }

  /** Further ways for copied cells: which of them there are depends on where they go. */
  #tableWays(source: OfficePackage): Partial<PasteCommands> {
    if (!isTableAlone(source)) return {};
    const { session, selection } = this.#view;
    const ways = cellPastes(session.document, selection);
    // Nesting needs a caret in a place where rows could be inserted too.
    const isWithin = ways.includes('rows') && isCaret(selection);
    const all = [...(isWithin ? (['nest'] as const) : []), ...ways];
    // Each way becomes a command under its own name, which is how #put finds "columns" and the
    // menu its entries.
    return Object.fromEntries(all.map(way => [way, pasteTable(source, way)]));
  }

  pasteText(): Promise<void> {
    // Each step answers whether it took the text, and the first that did ends the chain. Empty
    // text does nothing.
    const put = (text: string) =>
      text &&
      !this.#view.equations.type(text) &&
      !this.#fill(text) &&
      this.#view.edit(tr('Paste'), pasteText(cleanText(text)));
    return this.pending.bring(readClipboardText(), put);
  }
}
