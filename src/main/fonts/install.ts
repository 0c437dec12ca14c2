// Hooks the fonts into the application: the address under which pages load font files, and their questions.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { fontChannels } from '#shared/channels/fonts.ts';
import type { Messages, SchemeAnswer, Schemes } from '#shell/shell.ts';
import { broughtFaces, fontResponse } from './brought-faces.ts';
import { FontCatalog, scanOffMain } from './catalog.ts';
import { readCollectionFace } from './font-files.ts';

export const localFontScheme = 'kestro-local-font';

const mostFamilies = 64;
const longestName = 200;

export interface FontsHost {
  readonly schemes: Schemes;
  readonly messages: Messages;
  /** The application's own folder, which keeps what a scan found. */
  readonly dataFolder: string;
}

/** To be called once, before the first window opens. The catalog loads when somebody first needs it. */
export function installFonts({ schemes, messages, dataFolder }: FontsHost): FontCatalog {
  const catalog = new FontCatalog(() => scanOffMain(join(dataFolder, 'font-scan.json')));
  const address = (path: string) => schemes.pageAddress(`${localFontScheme}://${path}`);
  schemes.handle(localFontScheme, ({ url, headers }) => fontFile(new URL(url), headers.origin, catalog));
  messages.answer(fontChannels.broughtFaces, () => broughtFaces(file => address(`brought/${file}`)));
  messages.answer(fontChannels.fontFamilies, async () => {
    await catalog.load();
    return catalog.families();
  });
  messages.answer(fontChannels.fontFaces, async families => {
    const isList =
      Array.isArray(families) &&
      families.length <= mostFamilies &&
      families.every(name => typeof name === 'string' && name.length <= longestName);
    if (!isList) throw new Error('Invalid font file request');
    await catalog.load();
    const faces = families.flatMap(family =>
      catalog.facesFor(family).map(({ id, weight, italic }) => ({
        family,
        url: address(`installed/${id}`),
        weight,
        style: italic ? ('italic' as const) : ('normal' as const),
      })),
    );
    return { faces, missing: catalog.missing(families) };
  });
  return catalog;
}

const unavailable: SchemeAnswer = { status: 404, body: 'Font unavailable' };

/** Only files that are fonts of this machine or of the application; a page never names a path. */
async function fontFile(
  { host, pathname }: URL,
  origin: string | undefined,
  catalog: FontCatalog,
): Promise<SchemeAnswer> {
  const number = Number(/^\/(\d{1,9})$/.exec(pathname)?.[1] ?? Number.NaN);
  const face = host === 'installed' ? catalog.face(number) : undefined;
  const path = host === 'brought' ? broughtFontFiles()[number]?.path : face?.path;
  if (!path) return unavailable;
  const bytes = face?.index === undefined ? readFile(path) : readCollectionFace(path, face.index);
  return bytes.then(
    file => fontResponse(file, origin),
    () => unavailable,
  );
}
