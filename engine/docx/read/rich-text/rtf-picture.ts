// A picture in rich text: its bytes as digits, and the size that it has on the page.
import type { NewPicture } from '#docx/model/new-content.ts';

const TYPES: Readonly<Record<string, string>> = {
  pngblip: 'image/png',
  jpegblip: 'image/jpeg',
  emfblip: 'image/x-emf',
};

export class RtfPicture {
  readonly #said = new Map<string, number>();
  #type: string | undefined;
  #digits = '';

  word(word: string, param = 0): void {
    this.#type ??= TYPES[word];
    this.#said.set(word, param);
  }

  text(text: string): void {
    this.#digits += text.replace(/[^0-9a-f]/gi, '');
  }

  /** Nothing for kinds that documents can't hold. */
  end(): NewPicture | undefined {
    const said = (name: string, usual: number) => this.#said.get(name) || usual;
    const bytes = Uint8Array.from({ length: this.#digits.length >> 1 }, (_, at) =>
      Number.parseInt(this.#digits.slice(at * 2, at * 2 + 2), 16),
    );
    if (!this.#type || bytes.length === 0) return undefined;
    const size = (goal: string, scale: string) => (said(goal, 2880) / 20) * (said(scale, 100) / 100);
    return {
      bytes,
      type: this.#type,
      width: size('picwgoal', 'picscalex'),
      height: size('pichgoal', 'picscaley'),
    };
  }
}
