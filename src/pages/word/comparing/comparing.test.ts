/*
 * Runs the real application with two small files, compares them through the ribbon and the dialog,
 * and judges the result by its tab and its word counts. The new document must read like the
 * revised one at first, and like the original once its changes are rejected. The two texts differ
 * in length, so the count tells which of them is there.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { wordFile } from '#test-support/office-file.ts';
import { startApplication } from '#test-support/running-application.ts';
import { testFolder } from '#test-support/test-folder.ts';

const data = testFolder('comparing');

test('two open documents become a new one, whose changes lead from one to the other', async () => {
  // The text goes into the XML as it is, so it must not contain characters such as < or &.
  const write = (name: string, text: string) => {
    const path = join(data, name);
    writeFileSync(path, wordFile(`<w:p><w:r><w:t>${text}</w:t></w:r></w:p>`));
    return path;
  };
  const files = [write('Old.docx', 'one two three'), write('New.docx', 'one zwei three four')];
  const { page } = await startApplication(join(data, 'profile'), files);
  // Ends on Old, so the dialog opens with Old as the revised document; that is why both fields are
  // set below.
  await page.getByRole('tab', { name: /^New/ }).click();
  await page.getByRole('tab', { name: /^Old/ }).click();
  /** Groups of the ribbon fold into a button of their name where there is no room. */
  const click = async (name: string, groupName: string) => {
    const group = page.getByRole('button', { name: groupName, exact: true });
    const command = page.getByRole('button', { name, exact: true });
    // Waits for whichever of the two shows first; asking at once whether the command is visible
    // could come before the ribbon is there.
    await command.or(group).first().waitFor();
    if (!(await command.isVisible())) await group.click();
    await command.click();
  };
  const compare = async () => {
    await page.getByRole('tab', { name: 'Review', exact: true }).click();
    await click('Compare…', 'Compare');
    const dialog = page.getByRole('dialog');
    await dialog.getByLabel('Original document', { exact: true }).selectOption('Old.docx');
    await dialog.getByLabel('Revised document', { exact: true }).selectOption('New.docx');
    await dialog.getByRole('button', { name: 'OK' }).click();
  };
  await compare();
  // The extension is dropped before “(compared)” is added.
  await page.getByRole('tab', { name: /^Old \(compared\)/, selected: true }).waitFor();
  await page.getByText('4 words').waitFor();
  await page.getByLabel('Document', { exact: true }).last().press('Control+A');
  await page.getByText('4 of 4 words').waitFor();
  await click('All Changes', 'Changes');
  // Rejecting turns “zwei” back into “two” and removes “four”, which leaves the three words of
  // Old.
  await page.getByRole('menuitem', { name: 'Reject All Changes' }).click();
  await page.getByText('3 words').waitFor();
});
