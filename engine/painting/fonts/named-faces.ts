// Families whose name says weight or slope: some programs write "Times New Roman Bold" for the bold face of the family.
import { twinOf } from './twins.ts';

export interface NamedFace {
  readonly family: string;
  readonly bold: boolean;
  readonly italic: boolean;
}

const faceWords = /\s+(bold|italic|oblique)$/i;

/** Only of families that are known without these words: "Arial Rounded MT Bold" is one of its own. */
export function namedFace(family: string): NamedFace | undefined {
  let name = family.trim();
  const words = new Set<string>();
  for (let found = faceWords.exec(name); found; found = faceWords.exec(name)) {
    words.add(found[1]!.toLowerCase());
    name = name.slice(0, found.index);
  }
  if (words.size === 0 || !twinOf(name)) return undefined;
  return { family: name, bold: words.has('bold'), italic: words.has('italic') || words.has('oblique') };
}
