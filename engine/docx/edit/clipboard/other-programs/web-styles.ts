// Named styles of pasted rich text: the document's own where it has one of that name, and else new ones.
import { alignment } from '#docx/edit/format/paragraph-changes.ts';
import { allOf } from '#docx/edit/format/run-changes.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { addParagraphStyle } from '#docx/edit/styles/edit-style.ts';
import { ensureStyleNamed } from '#docx/edit/styles/ensure-style.ts';
import type { WebStyle } from '#docx/model/web-content.ts';
import { letterChanges, settingChanges } from './web-looks.ts';

/** A style as the document has it, with what is known of its look. */
export interface PastedStyle extends Partial<Omit<WebStyle, 'name'>> {
  readonly id: string;
}

export class WebStyles {
  readonly #edit: WordEdit;
  readonly #pasted = new Map<string, PastedStyle>();

  constructor(edit: WordEdit) {
    this.#edit = edit;
  }

  pasted(style: WebStyle): PastedStyle {
    const made = this.#pasted.get(style.name) ?? this.#make(style);
    this.#pasted.set(style.name, made);
    return made;
  }

  #make({ name, align, ...all }: WebStyle): PastedStyle {
    const known = ensureStyleNamed(this.#edit, name);
    if (known) return { id: known };
    // Paragraphs and letters say for themselves what can't be taken back from them.
    const { raised: _raised, background: _background, spacing: _spacing, ...look } = all.look;
    const { left, right, firstLine, before, after, line } = all.setting;
    const said = Object.entries({ left, right, firstLine, before, after, line });
    const setting = Object.fromEntries(said.filter(([, value]) => value !== undefined));
    const id = addParagraphStyle(this.#edit, name, {
      text: allOf(...letterChanges(look)),
      paragraph: [...settingChanges(setting), ...(align ? [alignment(align)] : [])],
    });
    return { id, look, setting, ...(align && { align }) };
  }
}
