// The pages that a window's workbook gives to be printed and exported.

import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { lookFor } from '#xlsx/display/cell-text.ts';
import { PrintJob } from '#xlsx/print/print-job.ts';
import type { PrintSettings } from '#xlsx/print/print-settings.ts';

/**
 * `file` and `path` end up among the fields for headers and footers, while `settings` go to the
 * job as they are.
 */
export interface PrintedNames {
  readonly file: string;
  readonly path: string;
  readonly settings: PrintSettings;
}

/** The date and time in headers and footers. */
export function printedMoment(locale: string): { readonly date: string; readonly time: string } {
  // Date and time come from one moment, so they can't fall on different sides of midnight.
  const now = new Date();
  return {
    date: now.toLocaleDateString(locale),
    time: now.toLocaleTimeString(locale, { hour: 'numeric', minute: '2-digit' }),
  };
}

/**
 * A chart sheet in front is printed in place of the worksheet behind it, and then no grouped
 * sheets go along.
 */
export function printJob(session: SheetSession, { file, path, settings }: PrintedNames): PrintJob {
  const { book, options, chart, sheet, selection, showsNotes } = session;
  const { measure, locale } = options;
  return new PrintJob(book, settings, {
    measure,
    locale,
    showsNotes,
    text: lookFor(book, options),
    fields: { file, path, ...printedMoment(locale) },
    geometry: each => session.geometry(each),
    front: chart ?? sheet,
    grouped: chart ? [] : session.group.others,
    selection: selection.ranges,
  });
}
