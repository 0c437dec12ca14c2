// Runs of a paragraph while they are written: letters that look the same share one.
import type { Chp } from '#legacy/word/read/properties/character-properties.ts';

/** Who made a tracked change, and when, as the file stores it. */
export interface Revision {
  readonly ibst: number;
  readonly dttm: number;
}

/** How a run looks, and the tracked changes that it belongs to. */
export interface Look {
  readonly rPr: string;
  readonly inserted?: Revision;
  readonly deleted?: Revision;
  /** Its look was changed; `rPr` is how it was. */
  readonly changed?: Revision & { readonly rPr: string };
}

/** The attributes of a change, with an id of its own each time. */
export type RevisionAttrs = (revision: Revision) => string;

/** The letters' part in tracked changes. */
export const revisionsOf = (chp: Chp): Pick<Look, 'inserted' | 'deleted'> => ({
  ...(chp.rmarkIns && { inserted: { ibst: chp.ibstIns ?? 0, dttm: chp.dttmIns ?? 0 } }),
  ...(chp.rmarkDel && { deleted: { ibst: chp.ibstDel ?? 0, dttm: chp.dttmDel ?? 0 } }),
});

export const changeXml = ({ changed }: Look, attrs: RevisionAttrs): string =>
  changed ? `<w:rPrChange${attrs(changed)}><w:rPr>${changed.rPr}</w:rPr></w:rPrChange>` : '';

export class Runs {
  readonly #attrs: RevisionAttrs;
  readonly #written: string[] = [];
  #look: Look = { rPr: '' };
  #key = '';
  #content: string[] = [];

  constructor(attrs: RevisionAttrs) {
    this.#attrs = attrs;
  }

  /** What a run holds, such as text or a break. */
  add(look: Look, content: string): void {
    if (look !== this.#look) {
      const key = JSON.stringify(look);
      if (key !== this.#key) this.#end();
      this.#look = look;
      this.#key = key;
    }
    this.#content.push(content);
  }

  /** What stands between runs, such as the beginning of a bookmark. */
  between(markup: string): void {
    if (markup === '') return;
    this.#end();
    this.#written.push(markup);
  }

  /** What has a run of its own, such as a picture or the sign of a note. */
  alone(look: Look, content: string): void {
    this.#end();
    this.add(look, content);
    this.#end();
  }

  toString(): string {
    this.#end();
    return this.#written.join('');
  }

  #end(): void {
    if (this.#content.length === 0) return;
    const { rPr, inserted, deleted } = this.#look;
    const look = rPr + changeXml(this.#look, this.#attrs);
    let run = `<w:r>${look && `<w:rPr>${look}</w:rPr>`}${this.#content.join('')}</w:r>`;
    if (deleted) run = `<w:del${this.#attrs(deleted)}>${run}</w:del>`;
    if (inserted) run = `<w:ins${this.#attrs(inserted)}>${run}</w:ins>`;
    this.#written.push(run);
    this.#content = [];
  }
}
