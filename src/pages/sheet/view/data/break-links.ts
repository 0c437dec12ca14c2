// Parts the workbook from others that its formulas read, and from text files that fill its cells.
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import type { SheetNow } from '#pages/sheet/view/commands/command-list.ts';
import { tr } from '#types/tr.ts';

/**
 * Asks which linked file to part from, or all of them, and then breaks those links. Linked
 * workbooks are known by number and text files by part, but both stand in one list of choices.
 * This word is the value of the entry for all files.
 */
const all = 'all';

/** By default all of them. */
export async function openBreakLinks({ view, client, sheet }: SheetNow): Promise<void> {
  const files = sheet.formulas.linkedFiles;
  const texts = await client.run('filesToRefresh', 'all');
  const each = [
    ...files.map(({ number, file }) => ({ value: String(number), label: file })),
    ...texts.map(({ part, path }) => ({ value: part, label: path })),
  ];
  // The form needs at least one choice, so an empty list ends here with a message.
  if (each.length === 0) {
    view.host.notify(tr('Nothing here comes from a text file.'));
    return;
  }
  // The entry for all files comes first and so is the default, but it appears from two files on.
  // With a single file, that file is the default.
  const choices = each.length > 1 ? [{ value: all, label: tr('All files') }, ...each] : each;
  const value = choices[0]!.value;
  const fields = [
    { id: 'link', label: tr('Linked file'), kind: 'choice', value, choices, isWide: true },
    {
      id: 'result',
      label: tr('Cells'),
      kind: 'fact',
      value: tr('They keep the values that they show now.'),
      isWide: true,
    },
  ] as const;
  // The default stands in where the form gives no link back.
  openForm(view, tr('Break Links'), [{ fields }], async ({ link = value }) => {
    const chosen = files.filter(({ number }) => link === all || link === String(number));
    // Gives the numbers of workbooks that are still read from elsewhere; the lines below turn them
    // back into file names.
    const kept = await client.run(
      'breakLinks',
      chosen.map(({ number }) => number),
      texts.map(({ part }) => part).filter(part => link === all || link === part),
    );
    const left = chosen.filter(({ number }) => kept.includes(number)).map(({ file }) => file);
    if (left.length > 0) {
      view.host.notify(tr('Charts or rules of cells still read {files}.', { files: left.join(', ') }));
    }
  });
}
