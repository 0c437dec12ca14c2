// Styles that follow the template which the document was made from.
import { kestro } from '#bridge/kestro.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import { takeTemplateStyles } from '#docx/edit/styles/template-styles.ts';
import { readTemplate, templateOfView } from '#pages/word/blocks/attached-pieces.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** Asks whether the template may be read, or for another file where it isn't on this computer. */
export async function updateStyles(view: WordEditor): Promise<void> {
  const attached = await readTemplate(templateOfView(view), true);
  const template = attached ? attached.template : await chosenTemplate(view);
  if (!template) return;
  const { document } = view.session;
  takeStyles(view, template);
  if (view.session.document === document) view.host.notify(tr('The styles are as in the template.'));
}

/** On opening a document that asks for it: at once where the person already agreed to that template. */
export async function followTemplate(view: WordEditor): Promise<void> {
  const attached = await readTemplate(templateOfView(view), false);
  if (!attached || view.readOnly) return;
  if (attached.template) takeStyles(view, attached.template);
  else
    view.host.notify(
      tr(
        'The styles of this document follow “{name}”. Update Styles in the Developer tab brings them here.',
        {
          name: attached.read.name,
        },
      ),
    );
}

const takeStyles = (view: WordEditor, template: OfficePackage) =>
  view.editOnce(tr('Update Styles'), takeTemplateStyles(template));

async function chosenTemplate({ host }: WordEditor): Promise<OfficePackage | undefined> {
  const answer = await host.ask({
    message: tr('The template of this document isn’t on this computer.'),
    detail: tr('Another document or template can lend its styles.'),
    buttons: [tr('Choose a File…'), tr('Cancel')],
  });
  const file = answer === 0 ? await kestro().request(IPC.chooseInsertFile, undefined) : null;
  if (!file) return undefined;
  if ('error' in file) throw new UserFacingError(file.error);
  return new OfficePackage(file.bytes);
}
