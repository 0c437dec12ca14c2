// The chat at the window's right edge, beside every document and the Start screen.
import { lazy, type PointerEvent, Suspense, useEffect, useMemo } from 'react';
import { kestro } from '#bridge/kestro.ts';
import type { ChatWindow } from '#pages/chat/chat-window.ts';
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import {
  chatAsked,
  chatShown,
  chatSide,
  filesSide,
  toggleChat,
  wantedChat,
} from '#pages/workbench/state/chat-side.ts';
import { showArtifact } from '#pages/workbench/state/page-tabs.ts';
import { isUnsaved } from '#pages/workbench/state/tabs.ts';
import type { Workbench } from '#pages/workbench/state/workbench.ts';
import { isDelimitedText } from '#shared/documents/file-kind.ts';
import { tr } from '#types/tr.ts';

/**
 * Shows the chat beside the document, at a width the person can drag, and loads its pane at the
 * first opening. ChatSide reads whether it is open and how wide from a store. The pane knows
 * nothing of the workbench: chatWindow gives it an object of functions that reach documents,
 * questions, commands and the files pane.
 */
const ChatPane = lazy(async () => ({ default: (await import('#pages/chat/chat-pane.tsx')).ChatPane }));

export function ChatSide() {
  const workbench = useWorkbench();
  const { isOpen, width } = useStore(chatSide);
  // Kept across renders, so the pane gets the same object while the width changes during a drag.
  const window = useMemo(() => chatWindow(workbench), [workbench]);
  // Closed by its key, it would leave the next one to nobody.
  useEffect(() => {
    // The body is the active element when nothing has the focus. If the person has already gone
    // elsewhere, the focus stays there.
    if (!isOpen && document.activeElement === document.body) focusDocument(workbench);
  }, [isOpen, workbench]);
  if (!isOpen) return null;
  return (
    <aside className="chat-side" data-region aria-label={tr('Chat')} style={{ width }}>
      <div className="chat-edge" onPointerDown={startResizing} />
      <Suspense>
        <ChatPane window={window} />
      </Suspense>
    </aside>
  );
}

function focusDocument(workbench: Workbench): void {
  const tab = workbench.front();
  // Only a tab in the `ready` phase has a view that can take the focus.
  if (tab?.phase === 'ready') tab.view.focus();
}

/**
 * In pixels. Half of the window wins over it: at a window width of 500, the chat gets 250.
 */
const leastWidth = 280;

function startResizing(event: PointerEvent<HTMLElement>): void {
  const edge = event.currentTarget;
  // With the pointer captured, moves reach the narrow edge even when the pointer runs ahead of it.
  edge.setPointerCapture(event.pointerId);
  edge.onpointermove = ({ clientX }) => {
    // The chat is at the right, so its width is what lies right of the pointer. In a window of
    // 1200, a pointer at 1000 asks for 200 and gets 280; one at 300 asks for 900 and gets 600.
    const width = Math.round(Math.min(innerWidth / 2, Math.max(leastWidth, innerWidth - clientX)));
    chatSide.update({ width });
  };
  // Capture is lost at release and at a cancelled drag alike, so this one handler ends both.
  edge.onlostpointercapture = () => {
    edge.onpointermove = null;
  };
}

/** A document that opens by itself would take the keys in the middle of the next message. */
function keepKeysIn(field: HTMLTextAreaElement): void {
  // Serves for a single focus change, the next one in the page, and gives the keys back only if
  // that went into a document.
  const giveBack = ({ target }: FocusEvent) => {
    if ((target as Element).closest('[data-document]')) field.focus();
  };
  document.addEventListener('focusin', giveBack, { once: true });
}

function chatWindow(workbench: Workbench): ChatWindow {
  const { questions } = workbench;
  const leave = () => focusDocument(workbench);
  return {
    front() {
      const tab = workbench.front();
      if (tab?.phase !== 'ready') return undefined;
      return { docId: tab.document.docId, name: tab.name, filePath: tab.filePath };
    },
    // Any outcome other than 'saved' counts as not saved.
    save: async docId => (await workbench.save(docId)) === 'saved',
    async unsavedCopy() {
      const tab = workbench.front();
      // Delimited text is shown as a workbook: its copy would be one.
      if (tab?.phase !== 'ready' || !isUnsaved(tab) || isDelimitedText(tab.filePath ?? '')) return undefined;
      // The id is taken before the wait for the copy, so both belong to the same tab.
      const { docId } = tab.document;
      return kestro().copyOf({ docId, ...(await tab.view.copy()) });
    },
    async openBeside(opening) {
      const front = workbench.front();
      // Read before `opening` runs, since that may move the focus.
      const field = document.activeElement;
      await opening();
      // The tab that was in front comes back to the front; without one, the new document stays
      // there and only the keys are kept.
      if (front) workbench.show(front.id);
      else if (field instanceof HTMLTextAreaElement) keepKeysIn(field);
    },
    showPage: page => showArtifact(workbench, page),
    ask: question => questions.ask(question),
    askText: question => questions.askText({ kind: 'text', ...question }),
    // An error's message can offer a command, which runs if the person chose it.
    showError: error =>
      void questions.showError(error).then(command => command && workbench.runCommand(command)),
    notify: text => questions.notify(text),
    run: (command, value) => workbench.runCommand(command, value),
    close() {
      void toggleChat();
      leave();
    },
    files: {
      // The project already shown is compared by id and closes the pane; another one takes its
      // place.
      toggle: project => filesSide.set(filesSide.state()?.id === project.id ? undefined : project),
      follow(projects) {
        const shown = filesSide.state();
        // Replaces the shown project with its fresh state. If it is no longer in the list, `find`
        // gives undefined and the pane closes.
        if (shown) filesSide.set(projects.find(({ id }) => id === shown.id));
      },
    },
    leave,
    asked: chatAsked,
    shown: chatShown,
    wanted: wantedChat,
  };
}
