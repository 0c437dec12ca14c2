// Hooks the fonts into the application: the address under which pages load font files, and their questions.
import { readFile } from 'node:fs/promises';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { fontChannels } from '#shared/channels/fonts.ts';
import type { Messages, SchemeAnswer, Schemes } from '#shell/shell.ts';
import { broughtFaces, fontResponse } from './brought-faces.ts';

export const localFontScheme = 'kestro-local-font';

/** To be called once, before the first window opens. */
export function installFonts(shell: { readonly schemes: Schemes; readonly messages: Messages }): void {
  const { schemes, messages } = shell;
  const address = (path: string) => schemes.pageAddress(`${localFontScheme}://${path}`);
  schemes.handle(localFontScheme, request => fontFile(new URL(request.url)));
  messages.answer(fontChannels.broughtFaces, () => broughtFaces(file => address(`brought/${file}`)));
}

const unavailable: SchemeAnswer = { status: 404, body: 'Font unavailable' };

async function fontFile({ host, pathname }: URL): Promise<SchemeAnswer> {
  const number = /^\/(\d+)$/.exec(pathname)?.[1];
  const path = host === 'brought' && number ? broughtFontFiles()[Number(number)]?.path : undefined;
  if (!path) return unavailable;
  return readFile(path).then(fontResponse, () => unavailable);
}
