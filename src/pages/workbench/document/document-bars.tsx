// Bars over a document: what happened to its file, and what can be done about it.
import {
  Button,
  MessageBar,
  MessageBarActions,
  MessageBarBody,
  type MessageBarProps,
  MessageBarTitle,
} from '@fluentui/react-components';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import type { DocumentBar, ReadyTab } from '#pages/workbench/state/tabs.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';
import { IPC } from '#shared/channels.ts';
import type { OfficeKind } from '#types/office-kind.ts';
import { tr } from '#types/tr.ts';

/**
 * One button of a bar. The promise lets the bars handle failures of all actions in one place.
 */
interface BarAction {
  /**
   * Also serves as the React key, so two actions of one bar must not share a label.
   */
  readonly label: string;
  readonly run: () => Promise<unknown>;
}

/**
 * All that a bar shows, as plain data: barText decides the content and DocumentBars draws it.
 */
interface BarText {
  readonly intent: MessageBarProps['intent'];
  readonly title: string;
  readonly text: string;
  readonly actions: readonly BarAction[];
  /** The person may put it away without doing anything. */
  readonly dismissible?: boolean;
}

/**
 * Draws the tab's bars in the order in which the tab lists them. Nothing about a bar is kept here:
 * closing one changes the tab through the workbench, and the list comes back without it.
 */
export function DocumentBars({ tab }: { readonly tab: ReadyTab }) {
  const workbench = useWorkbench();
  // Without the catch, a failed save or request would end as an unhandled rejection and the person
  // would see nothing.
  const run = (action: BarAction) => action.run().catch(error => workbench.questions.showError(error));
  return (
    <div className="document-bars">
      {tab.bars.map(bar => {
        // Worked out at each render, so a bar follows changes in the tab, such as a new reason in
        // its unkept text.
        const { intent, title, text, actions, dismissible } = barText(bar, tab, workbench);
        // The kind of bar is the key, which holds as long as a tab has each kind at most once.
        return (
          <MessageBar key={bar} intent={intent} layout="auto">
            <MessageBarBody>
              <MessageBarTitle>{title}</MessageBarTitle> {text}
            </MessageBarBody>
            <MessageBarActions
              containerAction={
                dismissible ? (
                  <Button
                    appearance="transparent"
                    icon={<Icon name="Dismiss" />}
                    aria-label={tr('Close')}
                    onClick={() => workbench.setBar(tab.document.docId, bar, false)}
                  />
                ) : undefined
              }
            >
              {actions.map(action => (
                <Button key={action.label} size="small" onClick={() => run(action)}>
                  {action.label}
                </Button>
              ))}
            </MessageBarActions>
          </MessageBar>
        );
      })}
    </div>
  );
}

/**
 * Only Office kinds have a sentence here; the cast in the "linked" case relies on that bar being
 * set for no other kind.
 */
const readsFiles: Readonly<Record<OfficeKind, string>> = {
  docx: tr('This document reads other files.'),
  xlsx: tr('This workbook reads other files.'),
  pptx: tr('This presentation reads other files.'),
};

/**
 * Turns a kind of bar into its words and actions. The switch has no default, so TypeScript reports
 * a new kind of bar that has no case here. Building the text runs nothing: the actions are
 * closures that wait for a click.
 */
function barText(bar: DocumentBar, tab: ReadyTab, workbench: Workbench): BarText {
  const { docId, conversionNotice, removed } = tab.document;
  // Shared by several cases. With saveAs the person chooses a place, while the plain Save goes
  // without that option.
  const saveCopy = { label: tr('Save a Copy…'), run: () => workbench.save(docId, { saveAs: true }) };
  // Gives the action for one side of a conflict; nothing happens until the function it returns is
  // called.
  const keep = (which: 'mine' | 'theirs') => async () => {
    // What the editor still holds back has to reach the document first, or the conflict would be
    // settled without the last things typed.
    await workbench.takeHeldIn(docId);
    // Only one's own text is marked as unsaved, as it differs from what the other program put in
    // the file. This comes before the request, so the mark is set when the answer starts to take
    // effect.
    if (which === 'mine') workbench.noteUnsaved(docId);
    await kestro().request(IPC.resolveConflict, { docId, keep: which });
  };
  switch (bar) {
    case 'linked':
      return {
        intent: 'info',
        title: readsFiles[tab.kind as OfficeKind],
        text: tr('It shows what they held when they were read last.'),
        actions: [
          {
            label: tr('Update ¦what is old'),
            // Being async, it hands an error thrown by either call to the common catch as a
            // rejection. The bar goes first, so it is away whatever the update brings.
            run: async () => {
              workbench.setBar(docId, bar, false);
              workbench.runCommand('links.update');
            },
          },
        ],
        dismissible: true,
      };
    // Can't be dismissed, because the two versions stay at odds until one is chosen. Saving a copy
    // is the way to keep both.
    case 'conflict':
      return {
        intent: 'warning',
        title: tab.agentChanged ? tr('Changed by the agent.') : tr('Changed by another program.'),
        text: tab.agentChanged
          ? tr('The agent saved the file while you were editing it.')
          : tr('The file was saved elsewhere while you were editing it.'),
        actions: [
          { label: tr('Keep Mine'), run: keep('mine') },
          { label: tr('Take Theirs'), run: keep('theirs') },
          saveCopy,
        ],
      };
    // Here the other text is already in the document, so the bar only tells of it and offers the
    // way back.
    case 'replaced':
      return {
        intent: 'info',
        title: tr('Changed by another program.'),
        text: tr('The document shows what that program saved. What you had is kept as a version.'),
        actions: [
          {
            label: tr('Show My Version'),
            run: () => kestro().request(IPC.showOwnVersion, { docId }),
          },
        ],
        dismissible: true,
      };
    // Saving without a new place is offered first, since the document in the window may be the
    // last one left.
    case 'deleted':
      return {
        intent: 'warning',
        title: tr('The file is gone.'),
        text: tr('It was moved or deleted. Save the document to keep it.'),
        actions: [{ label: tr('Save'), run: () => workbench.save(docId) }, saveCopy],
      };
    case 'unreadable':
      return {
        intent: 'warning',
        title: tr('The file can’t be read any longer.'),
        text: tr('Another program changed it. This is the document as it was before: save it to keep it.'),
        actions: [{ label: tr('Save'), run: () => workbench.save(docId) }, saveCopy],
      };
    // Has no plain Save, because one is already waiting for the drive; only another place would
    // help sooner.
    case 'save-waits':
      return {
        intent: 'warning',
        title: tr('Not saved yet.'),
        text: tr(
          'The drive of this file doesn’t answer. Check that it is connected: the save goes on by itself. Or save the document in another place.',
        ),
        actions: [saveCopy],
      };
    // The reason comes from the tab and may be absent, in which case only the title shows.
    case 'unkept':
      return {
        intent: 'warning',
        title: tr('Your work isn’t kept against a crash.'),
        text: tab.unkept ?? '',
        actions: [{ label: tr('Save'), run: () => workbench.save(docId) }],
        dismissible: true,
      };
    case 'damaged':
      return {
        intent: 'warning',
        title: tr('The file is damaged.'),
        text: tr(
          'What could be read is shown, but some of it may be missing or wrong. Compare it with an earlier copy before you rely on it.',
        ),
        actions: [
          {
            label: tr('Browse Version History…'),
            // Leads to the versions because the damaged file itself has no more to give than what
            // is shown.
            run: () => kestro().request(IPC.browseVersions, { docId }),
          },
        ],
        dismissible: true,
      };
    case 'bounded':
      return {
        intent: 'info',
        title: tr('Large workbook.'),
        text: tr('Its rows are read a part at a time, so that it fits in this computer’s memory.'),
        actions: [],
        dismissible: true,
      };
    // The list of removed things decides among three outcomes. Undefined means a conversion, told
    // in its notice. An empty list means a repair without loss, as an info. With entries it is a
    // warning, and two of them are joined by a space.
    case 'converted':
      return {
        intent: removed?.length ? 'warning' : 'info',
        title: removed ? tr('Repaired.') : tr('Converted to the current format.'),
        text: removed ? removed.join(' ') || tr('Nothing in it was lost.') : (conversionNotice ?? ''),
        actions: [],
        dismissible: true,
      };
  }
}
