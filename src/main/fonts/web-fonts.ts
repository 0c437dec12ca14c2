// The public font service: families that documents name and this machine lacks. Pages reach it through the main
// process, which lets only the service's stylesheets and font files through.
import type { SchemeAnswer } from '#shell/shell.ts';
import { type FamilySpec, parseFamilySpec } from './family-spec.ts';
import { fontResponse, unavailable } from './font-response.ts';

export const webFontScheme = 'kestro-font';

/** Hosts of the scheme: one for stylesheets, one for the files that they name. */
const styleHost = 'styles';
const fileHost = 'files';

export interface FontService {
  /** The address that answers with a family's stylesheet. */
  readonly styles: string;
  /** Where its font files lie. */
  readonly files: string;
}

const publicService: FontService = {
  styles: 'https://fonts.googleapis.com/css',
  files: 'https://fonts.gstatic.com',
};

/** The public service, or the one on another server that the environment names. */
export function fontService(env = process.env): FontService {
  const base = env.KESTRO_FONT_SERVICE;
  return base ? { styles: `${base}/css`, files: base } : publicService;
}

const answersWithinMs = 15_000;
/** After a failure of the network the service is left alone for a while. */
const quietMs = 10 * 60_000;
/** A name that the service takes for no browser it knows, so that it answers with whole TrueType files. */
const userAgent = 'Kestro';
const subsets =
  'latin,latin-ext,cyrillic,cyrillic-ext,greek,greek-ext,vietnamese,hebrew,arabic,devanagari,thai';

/** Names come from documents: only what can be a family's name goes into an address. */
const isSafeFontFamily = (family: string): boolean => /^[\p{L}\p{N}][\p{L}\p{N} ._'&-]{0,99}$/u.test(family);

const bothWeights = '400,400i,700,700i';

/** The service's stylesheet of a family, in both weights, upright and italic as far as it has them. */
const googleFontsUrl = (family: string, { styles } = publicService, faces = bothWeights): string =>
  `${styles}?family=${encodeURIComponent(family)}:${faces}&subset=${subsets}`;

/** The faces that a name such as "Open Sans Light" means: texts know no weights but normal and bold. */
function facesOf({ weight, italic }: FamilySpec): string {
  const normal = italic ? [`${weight}i`] : [weight, `${weight}i`];
  const bold = weight >= 700 ? [] : italic ? ['700i'] : ['700', '700i'];
  return [...normal, ...bold].join();
}

/** The stylesheet as if its faces were a family of the name that a document gives them. */
function renamed(stylesheet: string, family: string, { weight, italic }: FamilySpec): string {
  return stylesheet.replace(/@font-face\s*\{[^}]*\}/g, face =>
    face
      .replace(/(font-family\s*:)[^;}]*/, `$1 "${family}"`)
      .replace(/(font-weight\s*:\s*)(\d+)/, (_, name: string, own: string) =>
        Number(own) === weight ? `${name}400` : `${name}700`,
      )
      .replace(/(font-style\s*:\s*)italic/, italic ? '$1normal' : '$&'),
  );
}

/** The service's file behind an address of the scheme; nothing for any other address. */
export function googleFontFileUrl(request: string, { files } = publicService): string | undefined {
  if (!URL.canParse(request)) return undefined;
  const { protocol, host, username, password, hash, pathname, search } = new URL(request);
  const isOurs = protocol === `${webFontScheme}:` && host === fileHost && !username && !password && !hash;
  const segments = pathname.split('/').slice(1);
  const isPath = segments.every(segment => /^[\w.~-]+$/.test(segment) && segment !== '..');
  if (!isOurs || !isPath || !isKnownQuery(pathname, search)) return undefined;
  return `${files}${pathname}${search}`;
}

/** Only the service's kits of fonts have a query. */
function isKnownQuery(pathname: string, search: string): boolean {
  if (search === '') return true;
  const query = search.slice(1).split('&').sort().join('&');
  return pathname === '/l/font' && /^kit=[\w-]+&skey=[\da-f]+&v=v\d+$/.test(query);
}

export class WebFonts {
  readonly #service: FontService;
  readonly #pageAddress: (url: string) => string;
  #quietUntil = 0;

  constructor(pageAddress: (url: string) => string, service = fontService()) {
    this.#service = service;
    this.#pageAddress = pageAddress;
  }

  /** Where a page finds the stylesheet of a family, or nothing while the service can't be reached. */
  stylesheetOf(family: string): string | undefined {
    if (!isSafeFontFamily(family) || Date.now() < this.#quietUntil) return undefined;
    return this.#pageAddress(`${webFontScheme}://${styleHost}/${encodeURIComponent(family)}`);
  }

  async answer(url: string, origin: string | undefined): Promise<SchemeAnswer> {
    const { host, pathname } = new URL(url);
    if (host === styleHost) return this.#stylesheet(decodeURIComponent(pathname.slice(1)), origin);
    const file = googleFontFileUrl(url, this.#service);
    return file ? this.googleFontFile(file, origin) : unavailable(404, origin);
  }

  /** One file of the service, as a page can load it. */
  googleFontFile(url: string, origin?: string): Promise<SchemeAnswer> {
    return this.#ask(url, origin, async reply =>
      fontResponse(new Uint8Array(await reply.arrayBuffer()), origin),
    );
  }

  /** The files' addresses in it lead through this process too. */
  async #stylesheet(family: string, origin: string | undefined): Promise<SchemeAnswer> {
    if (!isSafeFontFamily(family)) return unavailable(404, origin);
    const own = await this.#styles(googleFontsUrl(family, this.#service), origin);
    const spec = parseFamilySpec(family);
    const isMissing = own.status === 400 || own.status === 404;
    if (!isMissing || spec.rootFamily === family) return own;
    const url = googleFontsUrl(spec.rootFamily, this.#service, facesOf(spec));
    return this.#styles(url, origin, stylesheet => renamed(stylesheet, family, spec));
  }

  #styles(url: string, origin: string | undefined, changed = (stylesheet: string) => stylesheet) {
    return this.#ask(url, origin, async reply => {
      const served = this.#pageAddress(`${webFontScheme}://${fileHost}/`);
      const body = changed(await reply.text()).replaceAll(`${this.#service.files}/`, served);
      const { headers } = fontResponse(new Uint8Array(), origin);
      return {
        status: 200,
        headers: { ...headers, 'Content-Type': 'text/css', 'Cache-Control': 'max-age=604800' },
        body,
      };
    });
  }

  async #ask(
    url: string,
    origin: string | undefined,
    read: (reply: Response) => Promise<SchemeAnswer>,
  ): Promise<SchemeAnswer> {
    try {
      const headers = { 'User-Agent': userAgent };
      const reply = await fetch(url, { headers, signal: AbortSignal.timeout(answersWithinMs) });
      if (reply.ok && !isPage(reply)) return await read(reply);
      await reply.body?.cancel();
      return unavailable(reply.ok ? 502 : reply.status, origin);
    } catch {
      this.#quietUntil = Date.now() + quietMs;
      return unavailable(502, origin);
    }
  }
}

/** A network that asks people to sign in answers everything with its own page. */
const isPage = (reply: Response): boolean => /^text\/html\b/i.test(reply.headers.get('content-type') ?? '');
