// The picture of the Start screen that a window left, put into the page of the next start. The browser paints it
// long before the workbench's code is loaded.
import { readFile } from 'node:fs/promises';
import { writeAtomically } from '#main/files/atomic/write.ts';
import type { StartPicture } from '#shared/channels/window.ts';

/** What the Start screen's look follows from; nothing where it won't be shown. A newer build shows the last one's. */
type Surroundings = () => Promise<Readonly<Record<string, string | null>> | undefined>;

const maxLength = 1_000_000;

export class StartPictures {
  readonly #file: string;
  readonly #surroundings: Surroundings;

  constructor(file: string, surroundings: Surroundings) {
    this.#file = file;
    this.#surroundings = surroundings;
  }

  /** The built page with the picture in it, or nothing when none fits. */
  readonly drawnInto = async (page: string): Promise<string | undefined> => {
    try {
      const [text, fits] = await Promise.all([readFile(this.#file, 'utf8'), this.#fits()]);
      const kept = JSON.parse(text);
      return fits !== undefined && kept.fits === fits && isHarmless(kept)
        ? withPicture(page, kept)
        : undefined;
    } catch {
      // None was kept, or its file is damaged.
      return undefined;
    }
  };

  async keep({ markup, styles, systemDark }: StartPicture): Promise<void> {
    const fits = await this.#fits();
    const kept = { fits, markup, styles, systemDark };
    if (fits !== undefined && isHarmless(kept)) await writeAtomically(this.#file, JSON.stringify(kept));
  }

  async #fits(): Promise<string | undefined> {
    const surroundings = await this.#surroundings();
    return surroundings && JSON.stringify(surroundings);
  }
}

function withPicture(page: string, { markup, styles, systemDark }: StartPicture): string {
  const otherTheme = systemDark ? 'light' : 'dark';
  const hidden = `@media (prefers-color-scheme: ${otherTheme}) { body[aria-busy] > div { display: none } }`;
  return page
    .replace('</head>', () => `<style id="start-picture">${styles}\n${hidden}</style></head>`)
    .replace('<body>', () => `<body aria-busy="true">${markup}`);
}

const elements =
  'button|circle|div|ellipse|g|h1|h2|header|input|label|li|line|main|p|path|polygon|rect|section|span|svg|ul';
const texts = 'aria-[a-z]+|class|data-choice|data-region|dir|placeholder|role|tabindex|title|type|value';
const looks =
  'clip-rule|cx|cy|d|disabled|fill|fill-rule|height|opacity|points|r|rx|ry|stroke|stroke-[a-z]+|style|viewBox|width|x|x1|x2|y|y1|y2';
const harmlessTag = new RegExp(
  `</(?:${elements})>|<(?:${elements})(?: (?:(?:${texts})="[^"<>]*"|(?:${looks})="(?![^"]*url)[\\w\\s:;,.%#()+-]*"))*>`,
  'g',
);

/** Only elements that show something, and rules that load nothing: whoever writes the file can't make it act. */
function isHarmless({ markup, styles }: StartPicture): boolean {
  if (typeof markup !== 'string' || typeof styles !== 'string') return false;
  if (markup.length + styles.length > maxLength) return false;
  return (
    !/[<>]/.test(markup.replace(harmlessTag, '')) && !/[<\\]|url|@import|image-set|@font-face/i.test(styles)
  );
}
