// The button behind what was just pasted: it can be pasted in another way.
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordPosition } from '#docx/edit/document/positions.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { CellPaste } from '#docx/edit/tables/commands/copied-cells.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openPopupMenu } from '#pages/shared/popups/popup-menu.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * As the document's own styles of the same names look, as it was copied, in the look of the text around, or without any
 * look; a copied table also into other cells.
 */
export type PasteForm = 'styles' | 'keep' | 'merge' | 'text' | 'nest' | CellPaste;

const forms: readonly (readonly [PasteForm, string])[] = [
  ['styles', tr('Use Destination Styles')],
  ['keep', tr('Keep Source Formatting')],
  ['merge', tr('Merge Formatting')],
  ['text', tr('Keep Text Only')],
  ['nest', tr('Nest Table')],
  ['rows', tr('Insert as New Rows')],
  ['columns', tr('Insert as New Columns')],
  ['overwrite', tr('Overwrite Cells')],
  ['join', tr('Merge Table')],
];

/** What each way does; those that mean nothing for the copied content are missing. */
export type PasteCommands = Readonly<Record<'keep' | 'merge' | 'text', WordCommand>> &
  Readonly<Partial<Record<PasteForm, WordCommand>>>;

export interface PastedContent {
  readonly commands: PasteCommands;
  /** It was cut from the same document. */
  readonly moves?: 'here';
  /** Pastes cells of a workbook so that they go on following it. */
  readonly link?: () => Promise<void>;
}

interface Pasted extends PastedContent {
  readonly as: PasteForm;
  /** What the paste made of the document: after the next edit there is nothing to choose any more. */
  readonly document: WordEditingDocument;
  readonly end: WordPosition;
}

export class PasteOptions {
  readonly #view: WordEditor;
  readonly #button = document.createElement('button');
  #pasted: Pasted | undefined;

  constructor(view: WordEditor) {
    this.#view = view;
    const button = this.#button;
    button.type = 'button';
    button.tabIndex = -1;
    button.className = 'paste-options';
    button.textContent = tr('(Ctrl)');
    button.title = tr('Paste Options');
    button.hidden = true;
    button.addEventListener('pointerdown', event => {
      event.preventDefault();
      event.stopPropagation();
    });
    button.addEventListener('click', () => this.#open());
    view.pages.surface.overlay.append(button);
    this.#followKeys();
  }

  /** Pastes in one of the ways, and offers the others. */
  paste(as: PasteForm, content: PastedContent): void {
    const { commands, moves } = content;
    const view = this.#view;
    const before = view.session.document;
    view.edit(tr('Paste'), commands[as] ?? commands.keep, moves && { moves });
    const { document } = view.session;
    const end = view.selection.focus;
    this.#pasted = document === before ? undefined : { ...content, as, document, end };
    this.update();
  }

  /** Puts the button where the pasted text ends, or takes it away. */
  update(): void {
    const view = this.#view;
    if (this.#pasted?.document !== view.session.document) this.#pasted = undefined;
    const box = this.#pasted && view.pages.caret(view.textPosition(this.#pasted.end), view.nearPage);
    this.#button.hidden = !box;
    if (!box) return;
    const { zoom } = view.pages.surface;
    this.#button.style.transform = `translate(${box.x * zoom + 4}px, ${(box.y + box.height) * zoom + 4}px)`;
  }

  /** How the text before the button was pasted; nothing where there is no button. */
  get form(): PasteForm | undefined {
    return this.#pasted?.as;
  }

  /** Whether what was pasted can be had in that way. */
  offers(form: PasteForm): boolean {
    return this.#pasted?.commands[form] !== undefined;
  }

  pasteAs(form: PasteForm): void {
    const pasted = this.#pasted;
    if (!pasted || pasted.document !== this.#view.session.document || form === pasted.as) return;
    this.#view.undo();
    this.paste(form, pasted);
  }

  get offersLink(): boolean {
    return this.#pasted?.link !== undefined;
  }

  /** What was pasted stays where it can't be linked. */
  async pasteLinked(): Promise<void> {
    const view = this.#view;
    const link = this.#pasted?.link;
    if (!link || !this.form) return;
    view.undo();
    try {
      await link();
    } catch (error) {
      view.redo();
      throw error;
    }
  }

  #open(): void {
    const { host, pages } = this.#view;
    const { left, bottom } = this.#button.getBoundingClientRect();
    const listed = pasteFormCommands.commands(() => this);
    const commands = new Map(listed.map(each => [each.id, each]));
    const entries = [...commands.keys()];
    openPopupMenu(pages.surface.element, { x: left, y: bottom + 2 }, entries, commands, id => host.run(id));
  }

  /** Ctrl pressed by itself opens the choices. */
  #followKeys(): void {
    let isAlone = false;
    const { element } = this.#view.input;
    element.addEventListener('keydown', ({ key, repeat }) => {
      isAlone = key === 'Control' && (isAlone || !repeat);
    });
    element.addEventListener('keyup', ({ key }) => {
      if (key === 'Control' && isAlone && !this.#button.hidden) this.#open();
      isAlone = false;
    });
  }
}

/** Choices for the menu; they mean nothing when nothing was just pasted. */
export const pasteFormCommands = commandTable(
  (options: PasteOptions) => (options.form ? { options } : undefined),
  [
    ...forms.map(([form, label]) => ({
      id: `paste.${form}`,
      label,
      now: ({ options }: { readonly options: PasteOptions }) => ({
        checked: options.form === form,
        absent: !options.offers(form),
      }),
      run: ({ options }: { readonly options: PasteOptions }) => options.pasteAs(form),
    })),
    {
      id: 'paste.linked',
      label: tr('Paste Link'),
      now: ({ options }) => ({ absent: !options.offersLink }),
      run: ({ options }) => options.pasteLinked(),
    },
  ],
);
