// Gives the text of a damaged part a shape that can be edited: what was cut off or broken goes, all the rest stays.
import { BROKEN, EMPTY, END, START, XmlTokens } from '#core/xml/tokens.ts';

/** The text without broken tags and without ends that belong to nothing; what was left open is closed. */
export function wellNested(text: string): string {
  const tokens = new XmlTokens(text);
  const open: string[] = [];
  let kept = '';
  let copied = 0;
  const replace = (start: number, end: number, by: string) => {
    kept += text.slice(copied, start) + by;
    copied = end;
  };
  const closed = (from: number) =>
    open
      .splice(from)
      .reverse()
      .map(name => `</${name}>`)
      .join('');
  for (let kind = tokens.next(); kind; kind = tokens.next()) {
    const { start, end, nameEnd } = tokens;
    if (kind === BROKEN || ((kind === START || kind === EMPTY) && tokens.oddTag)) replace(start, end, '');
    else if (kind === START) open.push(text.slice(start + 1, nameEnd));
    else if (kind === END) {
      const at = open.lastIndexOf(text.slice(start + 2, nameEnd));
      if (at !== open.length - 1 || at < 0) replace(start, end, at < 0 ? '' : closed(at));
      else open.pop();
    }
  }
  return kept + text.slice(copied) + closed(0);
}
