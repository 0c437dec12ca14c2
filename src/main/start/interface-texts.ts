// The texts of the interface language for the main process and its threads. The build has them load this before the
// first text is looked up.
import { readFileSync } from 'node:fs';

const file = process.env.KESTRO_TEXTS;

export const interfaceTexts: Readonly<Record<string, string>> = file
  ? JSON.parse(readFileSync(file, 'utf8'))
  : {};
