// Hooks the fonts into the application: the address under which pages load font files, and their questions.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { broughtFontFiles } from '#render/fonts/brought-fonts.ts';
import { fontChannels } from '#shared/channels/media/fonts.ts';
import type { Messages, SchemeAnswer, Schemes } from '#shell/shell.ts';
import { broughtFaces } from './brought-faces.ts';
import { type CatalogFace, FontCatalog, scanOffMain } from './catalog.ts';
import { CollectionFaces } from './collection-faces.ts';
import { fontResponse, unavailable } from './font-response.ts';
import { copyOfficeFonts } from './office-copies.ts';
import { fontDirectories } from './scan.ts';
import { ThreadFonts } from './thread-fonts.ts';
import { WebFonts, webFontScheme } from './web-fonts.ts';

export const localFontScheme = 'kestro-local-font';

const mostFamilies = 64;
const longestName = 200;

export interface FontsHost {
  readonly schemes: Schemes;
  readonly messages: Messages;
  /** The application's own folder, which keeps what a scan found. */
  readonly dataFolder: string;
  /** Whether the person lets the names of missing fonts leave the machine. */
  readonly mayFetch: () => boolean;
}

export interface Fonts {
  readonly catalog: FontCatalog;
  readonly threadFonts: ThreadFonts;
}

/** To be called once, before the first window opens. The catalog loads when somebody first needs it. */
export function installFonts({ schemes, messages, dataFolder, mayFetch }: FontsHost): Fonts {
  const copies = join(dataFolder, 'office-fonts');
  const folders = fontDirectories(copies);
  const scan = () => scanOffMain(join(dataFolder, 'font-scan.json'), folders);
  const catalog = new FontCatalog(scan, folders.office);
  // The next start finds them.
  if (process.platform === 'darwin') void copyOfficeFonts(copies);
  const collections = new CollectionFaces();
  const webFonts = new WebFonts(url => schemes.pageAddress(url));
  const address = (path: string) => schemes.pageAddress(`${localFontScheme}://${path}`);
  const installed = (family: string) => (face: CatalogFace) => ({
    family,
    url: address(`installed/${face.id}`),
    weight: face.weight,
    style: face.italic ? ('italic' as const) : ('normal' as const),
  });
  schemes.handle(localFontScheme, ({ url, headers }) =>
    fontFile(new URL(url), headers.origin, catalog, collections),
  );
  schemes.handle(webFontScheme, ({ url, headers }) => webFonts.answer(url, headers.origin));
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
    return {
      faces: families.flatMap(family => catalog.hiddenFaces(family).map(installed(family))),
      stylesheets: mayFetch()
        ? catalog.missing(families).flatMap(family => webFonts.stylesheetOf(family) ?? [])
        : [],
    };
  });
  return { catalog, threadFonts: new ThreadFonts(catalog, join(dataFolder, 'web-fonts'), mayFetch) };
}

/** Only files that are fonts of this machine or of the application; a page never names a path. */
async function fontFile(
  { host, pathname }: URL,
  origin: string | undefined,
  catalog: FontCatalog,
  collections: CollectionFaces,
): Promise<SchemeAnswer> {
  const number = Number(/^\/(\d{1,9})$/.exec(pathname)?.[1] ?? Number.NaN);
  const face = host === 'installed' ? catalog.face(number) : undefined;
  const path = host === 'brought' ? broughtFontFiles()[number]?.path : face?.path;
  if (!path) return unavailable(404, origin);
  const bytes = face?.index === undefined ? readFile(path) : collections.read(path, face.index);
  return bytes.then(
    file => fontResponse(file, origin),
    () => unavailable(404, origin),
  );
}
