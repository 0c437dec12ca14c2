// An earlier version declared a namespace that doesn't exist in the themes that people chose. Other programs refuse such
// documents, so every save puts it right.
import { joinedBytes } from '#core/bytes/spliced-bytes.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

const broken = 'xmlns:a="undefined"';
/** The theme's own: documents of the strict edition have another one. */
const ownNamespace = /="(http:\/\/[^"]+\/drawingml\/(?:2006\/)?main)"/;

/** Whether a theme needed it. */
export function mendThemes(parts: StagedParts): boolean {
  const themes = parts.partNames().filter(name => /\/theme\/[^/]+\.xml$/i.test(name));
  const mended = themes.filter(name => {
    const text = textOf(parts, name);
    const namespace = ownNamespace.exec(text)?.[1];
    if (!namespace || !text.includes(broken)) return false;
    parts.take(name, new TextEncoder().encode(text.replaceAll(broken, `xmlns:a="${namespace}"`)));
    return true;
  });
  return mended.length > 0;
}

/** A theme that was damaged in the file stays as it lies there, and keeps nobody from saving. */
function textOf(parts: StagedParts, name: string): string {
  try {
    return new TextDecoder().decode(joinedBytes(parts.bytes(name)));
  } catch {
    return '';
  }
}
