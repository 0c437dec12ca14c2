// The faces that this page, or this worker, added to the browser's: each once.
import type { SentFace } from '#shared/channels/export.ts';
import type { FontFaceAddress } from '#shared/channels/media/fonts.ts';
import { fetchFontFileOnce } from './fetch-once.ts';

/** A face by its address, or one whose file is at hand. */
export type OfferedFace = FontFaceAddress | (Omit<FontFaceAddress, 'url'> & { readonly bytes: Uint8Array });

export interface FontFaceRegistration {
  /** Settles when texts show in the face. */
  readonly ready: Promise<void>;
  /** The file, where PDFs have to bring it along. */
  file?: SentFace;
}

const registrations = new Map<string, FontFaceRegistration>();

/** The page's set of fonts, or the worker's. */
const fontSet = (): FontFaceSet => (globalThis as unknown as { fonts?: FontFaceSet }).fonts ?? document.fonts;

const descriptorsOf = ({ weight, style, unicodeRange }: OfferedFace): FontFaceDescriptors => ({
  weight: String(weight),
  style,
  ...(unicodeRange && { unicodeRange }),
});

/** A face that fails to load leaves nothing behind, so that the next document that names it tries again. */
export function registerFontFace(face: OfferedFace, sentWithPdfs = false): FontFaceRegistration {
  const source = 'url' in face ? face.url : `${face.bytes.length} bytes`;
  const key = [face.family, face.weight, face.style, face.unicodeRange, source].join('|');
  const known = registrations.get(key);
  if (known) return known;
  const registration: FontFaceRegistration = { ready: load() };
  registrations.set(key, registration);
  registration.ready.catch(() => registrations.delete(key));
  return registration;

  async function load(): Promise<void> {
    const bytes = 'url' in face ? new Uint8Array(await fetchFontFileOnce(face.url)) : face.bytes;
    const loaded = new FontFace(face.family, bytes as Uint8Array<ArrayBuffer>, descriptorsOf(face));
    fontSet().add(await loaded.load());
    if (sentWithPdfs) registration.file = { family: face.family, bytes };
  }
}

/** The files of faces that the main process can't find by their family's name. */
export const facesForPdfs = (): readonly SentFace[] =>
  [...registrations.values()].flatMap(({ file }) => file ?? []);
