// On what paper people print.

const letterRegions = new Set('US CA MX PH CL CO VE GT CR PA DO PR SV HN NI'.split(' '));

/** Whether the region's printers hold Letter paper, in place of A4. A tag that names no language means the United States. */
export function usesLetterPaper(locale: string): boolean {
  try {
    return letterRegions.has(new Intl.Locale(locale).maximize().region ?? 'US');
  } catch {
    return true;
  }
}
