// What keys, input methods and the clipboard bring into the text.
import { isCaret, ordered } from '#docx/edit/document/positions.ts';
import { replaceSelection } from '#docx/edit/typing/replace-selection.ts';
import type { WordView } from '#pages/word/view/word-view.ts';
import { tr } from '#types/tr.ts';
import { characterMove, wordMove } from './moves.ts';

export class WordTyping {
  readonly #view: WordView;
  #composed = false;

  constructor(view: WordView) {
    this.#view = view;
  }

  insert(text: string): void {
    this.#view.edit(tr('Typing'), replaceSelection(text), 'typing');
  }

  /** Shows at the caret what an input method holds, as text that comes and goes without a step of its own. */
  compose(text: string): void {
    const view = this.#view;
    if (this.#composed) view.undo();
    this.#composed = text !== '';
    if (text !== '') view.edit(tr('Typing'), replaceSelection(text));
  }

  newParagraph(): void {
    this.#view.edit(tr('Typing'), replaceSelection('\n'));
  }

  newLine(): void {
    this.#view.edit(tr('Typing'), replaceSelection('\v'), 'typing');
  }

  /** Deletes what is selected, else the character or word before or behind the caret. */
  delete(by: 1 | -1, unit: 'character' | 'word'): void {
    const view = this.#view;
    const { selection } = view;
    if (isCaret(selection)) {
      const move = unit === 'word' ? wordMove : characterMove;
      const focus = move(view.session.document, selection.focus, by);
      view.session.extend({ anchor: selection.anchor, focus });
    }
    view.edit(tr('Deleting'), replaceSelection(''), `delete ${by}`);
  }

  clipboard(event: ClipboardEvent): void {
    event.preventDefault();
    const view = this.#view;
    if (event.type === 'paste') {
      const text = event.clipboardData?.getData('text/plain') ?? '';
      if (text) view.edit(tr('Paste'), replaceSelection(text.replace(/\r\n?/g, '\n')));
      return;
    }
    if (isCaret(view.selection)) return;
    event.clipboardData?.setData('text/plain', this.selectedText());
    if (event.type === 'cut') view.edit(tr('Cut'), replaceSelection(''));
  }

  selectedText(): string {
    const { start, end } = ordered(this.#view.selection);
    const { paragraphs } = this.#view.session.document;
    const texts = paragraphs.slice(start.paragraph, end.paragraph + 1).map(({ text }) => text);
    texts[texts.length - 1] = texts.at(-1)!.slice(0, end.offset);
    texts[0] = texts[0]!.slice(start.offset);
    return texts.join('\n');
  }
}
