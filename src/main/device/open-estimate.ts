// What opening a file costs, told from the sizes in its directory.
import { readZipDirectory } from '#core/zip/directory.ts';
import type { DeviceClass } from '#shared/device-budgets.ts';
import { megabyte } from './measure.ts';

export interface FileSizes {
  readonly packageBytes: number;
  readonly xmlBytes: number;
  readonly mediaBytes: number;
  readonly workbook: boolean;
  /** An Office package of any kind. */
  readonly office: boolean;
}

export interface OpenEstimate {
  /** While the document is open. */
  readonly retainedMb: number;
  /** While it is being opened. */
  readonly peakMb: number;
  /** What its editor takes only later, as the person goes through the document. */
  readonly deferredMb: number;
}

export function estimateOpen(
  { packageBytes, xmlBytes, mediaBytes, workbook, office }: FileSizes,
  deviceClass: DeviceClass,
): OpenEstimate {
  const xml = xmlBytes * (workbook ? workbookXmlScale(deviceClass) : 8);
  const media = mediaBytes * (workbook || office ? 6 : 8);
  const retainedMb = 96 + Math.ceil((packageBytes * 3 + xml + media) / megabyte);
  return {
    retainedMb,
    peakMb: Math.ceil(retainedMb + 96 + xmlBytes / megabyte),
    deferredMb: Math.ceil((xml + media) / megabyte),
  };
}

function workbookXmlScale(deviceClass: DeviceClass): number {
  if (deviceClass === 'office2020') return 4;
  return deviceClass === 'workstation' ? 8 : 6;
}

/** Bytes that are no zip package count as they are. */
export function fileSizes(bytes: Uint8Array): FileSizes {
  const sizes = { packageBytes: bytes.length, xmlBytes: 0, mediaBytes: 0, workbook: false, office: false };
  if (bytes[0] !== 0x50 || bytes[1] !== 0x4b) return sizes;
  try {
    for (const { name, size } of readZipDirectory(bytes)) {
      if (/\.(?:xml|rels|vml)$/i.test(name)) sizes.xmlBytes += size;
      else sizes.mediaBytes += size;
      if (name === 'xl/workbook.xml') sizes.workbook = true;
      if (name === '[Content_Types].xml') sizes.office = true;
    }
  } catch {
    // Opening it tells what is wrong with it.
  }
  return sizes;
}
