// What the threads that parse presentations and paint PDFs may keep.
import type { DeviceBudgets } from '#shared/device-budgets.ts';
import { megabyte } from './measure.ts';

export interface DeckResourceBudgets {
  readonly retainTiffSources: boolean;
  readonly parserYoungGenerationMb: number;
  readonly parsePictureBytes: number;
  readonly convertedImageChars: number;
  readonly pdfImageCacheBytes: number;
  readonly pdfPagesPerEncode: number;
  readonly pdfEncodingAhead: number;
}

export function deckResourceBudgets({ bitmapCacheMb, pressure }: DeviceBudgets): DeckResourceBudgets {
  const scale = Math.min(1, bitmapCacheMb / 512);
  const roomy = bitmapCacheMb >= 256;
  return {
    retainTiffSources: roomy,
    parserYoungGenerationMb: roomy ? 192 : Math.max(16, Math.floor(192 * scale)),
    parsePictureBytes: pressure === 'critical' ? 0 : Math.floor(32 * megabyte * scale),
    convertedImageChars: Math.floor(48 * megabyte * scale),
    pdfImageCacheBytes: roomy ? 192 * megabyte : Math.floor(64 * megabyte * scale),
    pdfPagesPerEncode: roomy ? 32 : 1,
    pdfEncodingAhead: roomy ? 1 : 0,
  };
}
