// Times as a person types them, in seconds.
import { decimalText } from '#pages/shared/settings/lengths.ts';

const mostSeconds = 24 * 60 * 60;

/** In milliseconds; nothing for a text that tells no time. Minutes may stand before a colon. */
export function readSeconds(text = ''): number | undefined {
  const found = /^\s*(?:(\d+):)?(\d*[.,]?\d+)\s*s?\s*$/.exec(text);
  if (!found) return undefined;
  const seconds = Number(found[1] ?? 0) * 60 + Number(found[2]!.replace(',', '.'));
  return seconds <= mostSeconds ? Math.round(seconds * 1000) : undefined;
}

export const secondsText = (ms: number): string => `${decimalText(ms / 1000)} s`;
