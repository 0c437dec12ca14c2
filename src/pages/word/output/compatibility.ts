// Tells what earlier versions of other programs would make of the document.
import { lostInOlderPrograms } from '#docx/output/older-programs.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/** The version whose layout a document asks for. */
const versions: Readonly<Record<number, string>> = { 11: '2003', 12: '2007', 14: '2010', 15: '2013' };

export async function showCompatibility({ session, host }: WordEditor): Promise<void> {
  const { model } = session.document;
  // A document that names no mode is treated as mode 12, which is told as version 2007.
  const mode = model.compatibilityMode ?? 12;
  const lost = lostInOlderPrograms(model).map(({ label, since, count }) =>
    tr('{feature} ({count}): not known before {year}', { feature: label, count, year: since }),
  );
  // A mode missing from the table is shown as its bare number: 14 reads as 2010, but 13 stays 13.
  // This line is always added to the detail, so the message has one even when nothing would be
  // lost.
  const layout = tr('The text is laid out as in version {version}.', { version: versions[mode] ?? mode });
  await host.ask({
    message:
      lost.length > 0
        ? tr('Older programs would change some of this document.')
        : tr('Older programs show all of this document.'),
    detail: [...lost, layout].join('\n'),
    buttons: [tr('OK')],
  });
}
