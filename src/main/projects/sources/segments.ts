// The text of a source file in pieces that can be found, each with its place as a person names it.

import { isEncryptedPackage } from '#core/encryption/encrypted-package.ts';
import { packageToRead } from '#main/documents/opening/converting/package-to-read.ts';
import { textInFile } from '#main/files/stores/file-text.ts';
import { doJob } from '#main/office/do-job.ts';
import type { ReadJob } from '#main/office/office-jobs.ts';
import { extensionOf, fileKindOf } from '#shared/documents/file-kind.ts';

export interface Segment {
  readonly location: string;
  readonly text: string;
}

const longestText = 4_000_000;

/** Fails with the reason when the file holds no text that can be read. */
export async function extractSegments(path: string, bytes: Uint8Array): Promise<readonly Segment[]> {
  const kind = extensionOf(path) === 'pdf' ? 'pdf' : fileKindOf(path, { asText: true, original: true });
  const place = places[kind];
  if (place) {
    if (kind !== 'pdf' && isEncryptedPackage(bytes)) throw new Error('locked with a password');
    const file = kind === 'pdf' ? bytes : await packageToRead(path, bytes);
    const { lines } = await doJob({ ask: 'read', kind, bytes: file, whole: true } as ReadJob);
    return segmentsOf(lines, place);
  }
  const stored = textInFile(beginningOf(bytes));
  if (!stored) throw new Error('not a text file');
  const lines = stored.text.split(/\r?\n/);
  return lines.flatMap((text, at) => (text.trim() ? [{ location: `line ${at + 1}`, text }] : []));
}

/** Whole lines: half a letter at the end would make UTF-8 look like something else. */
const beginningOf = (bytes: Uint8Array) =>
  bytes.length > longestText ? bytes.subarray(0, bytes.lastIndexOf(10, longestText) + 1) : bytes;

/** Answers the place of the line and its text; nothing for a line that only names where the next ones stand. */
type Place = (line: string, heading: string) => Segment | undefined;

const places: Readonly<Record<string, Place>> = {
  docx: line => {
    const [, number, text] = /^\[(\d+)\]\s*(.*)$/s.exec(line) ?? [];
    return text ? { location: `paragraph ${number}`, text } : undefined;
  },
  xlsx: (line, heading) => {
    const [, cell, text] = /^([A-Z]+\d+) = (.*)$/s.exec(line) ?? [];
    const sheet = /^# Sheet "(.*)" \(/.exec(heading)?.[1] ?? '';
    return text ? { location: `${sheet}!${cell}`, text } : undefined;
  },
  pptx: (line, heading) => inSection(line, /^# Slide \d+/.exec(heading)?.[0]),
  pdf: (line, heading) => inSection(line, /^# Page \d+/.exec(heading)?.[0]),
};

const inSection = (text: string, section: string | undefined): Segment | undefined =>
  section ? { location: section.slice(2).toLowerCase(), text } : undefined;

function segmentsOf(lines: readonly string[], place: Place): readonly Segment[] {
  let heading = '';
  const segments: Segment[] = [];
  for (const line of lines) {
    if (line.startsWith('# ')) heading = line;
    const segment = line.startsWith('# ') ? undefined : place(line, heading);
    const last = segments.at(-1);
    if (!segment) continue;
    // The cells of a row belong together: "Revenue" and its figure are found as one.
    if (last && sameRow(last.location, segment.location))
      segments[segments.length - 1] = { ...last, text: `${last.text} | ${segment.text}` };
    else segments.push(segment);
  }
  return segments;
}

const rowOf = (location: string) => /^(.*!)[A-Z]+(\d+)$/.exec(location);

function sameRow(one: string, other: string): boolean {
  const [first, second] = [rowOf(one), rowOf(other)];
  return first !== null && second !== null && first[1] === second[1] && first[2] === second[2];
}
