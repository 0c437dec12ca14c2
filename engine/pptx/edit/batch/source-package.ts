// Presentations that operations carry along to copy from.
import type { Check } from '#core/checks/value-checks.ts';
import { PptxBuilder } from '#pptx/building/pptx-builder.ts';
import { inspectPackageEntries } from '#pptx/stored/package/inspect.ts';
import { decodeImageBase64 } from '#shapes/pictures/picture-data.ts';

/**
 * What one presentation may take up: its file, what that inflates to, and its parts. Each counts alone: a save runs all
 * steps of a person as one batch, and mustn't fail for the number of slides that they pasted.
 */
const limits = { compressedBytes: 256 * 2 ** 20, uncompressedBytes: 1024 * 2 ** 20, parts: 20_000 };

/** The file of a presentation as base64, small enough to be opened. */
export const sourcePackage: Check = (errors, value, path) => {
  if (typeof value !== 'string') {
    errors.push(`${path} must be a string`);
    return;
  }
  try {
    readable(value);
  } catch (error) {
    errors.push(`${path} must be a readable presentation package (${(error as Error).message})`);
  }
};

function readable(base64: string): Uint8Array {
  if (base64.length > Math.ceil(limits.compressedBytes / 3) * 4) {
    throw new Error('it exceeds the byte budget for source packages');
  }
  const bytes = decodeImageBase64(base64)?.bytes;
  if (bytes === undefined) throw new Error('it is not base64');
  const { partCount } = inspectPackageEntries(bytes, { maxUncompressedBytes: limits.uncompressedBytes });
  if (partCount > limits.parts) throw new Error('it exceeds the part budget for source packages');
  return bytes;
}

/** Opens a presentation that an operation carries. Fails when it has no slides. */
export function openNativeSourcePackage(base64: string): PptxBuilder {
  const source = PptxBuilder.fromBuffer(readable(base64));
  if (source.getSlidePartPaths().length === 0) throw new Error('Native source package has no slides');
  return source;
}
