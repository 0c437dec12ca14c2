// Where the person writes, with what goes along and the model that answers.
import { Button, Select } from '@fluentui/react-components';
import {
  type ClipboardEvent,
  type DragEvent,
  type KeyboardEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useParts, useStore } from '#pages/shared/store.ts';
import { type CatalogueModel, MODEL_CATALOGUE, MODEL_EFFORTS } from '#shared/agent/models.ts';
import { withoutDocument } from '#shared/chat/document-line.ts';
import { tr } from '#types/tr.ts';
import { effortNames } from './effort-names.ts';
import { SkillList, useSkillChoice } from './skill-choice.tsx';
import type { Talk, TalkState } from './talk.ts';
import { FilePicture } from './transcript/file-picture.tsx';

/**
 * The chat may not be there yet. Then isRunning is plainly false, while workspaceId and
 * nextMessage stay undefined.
 */
const writingIn = ({ draft, files, problem, sending, chat }: TalkState) => ({
  draft,
  files,
  problem,
  sending,
  workspaceId: chat?.workspaceId,
  isRunning: chat?.running === true,
  nextMessage: chat?.nextMessage,
});

export function MessageBox({ talk }: { readonly talk: Talk }) {
  const { draft, files, problem, sending, workspaceId, isRunning, nextMessage } = useParts(talk, writingIn);
  const field = useRef<HTMLTextAreaElement>(null);
  // A count of requests for the keyboard, not a flag: a second request changes it too and so runs
  // the effect again.
  const asked = useStore(talk.window.asked);
  useEffect(() => {
    // A chat that stood open when the application started leaves the keyboard to the document, and an open menu keeps it.
    const isInMenu = document.activeElement?.closest('.fui-MenuPopover');
    if (asked > 0 && !isInMenu) field.current?.focus();
  }, [asked]);
  const fail = talk.window.showError;
  // Mirrors the caret of the field, because the choice of skills depends on where in the draft the
  // person is writing.
  const [caret, setCaret] = useState(0);
  // Where the caret has to go after the next drawing, or undefined if it should stay. A ref will
  // do, as setting it need not draw anything.
  const placed = useRef<number>(undefined);
  const choice = useSkillChoice(draft, caret, workspaceId, (next, at) => {
    // Noted before the new text is written, so that the layout effect finds it when the field has
    // been drawn with that text.
    placed.current = at;
    setCaret(at);
    talk.write(next);
  });
  // The field puts its caret at the end of a text that is set.
  useLayoutEffect(() => {
    if (placed.current !== undefined) field.current?.setSelectionRange(placed.current, placed.current);
    // The effect runs after every drawing. Without this, the caret would jump back to the old
    // place at the next one.
    placed.current = undefined;
  });
  const press = (event: KeyboardEvent) => {
    // The list of skills is asked first and says whether it used the key. If so, the key must not
    // also leave the chat or send the message.
    if (choice.press(event)) {
      event.preventDefault();
      return;
    }
    if (event.key === 'Escape') {
      event.preventDefault();
      talk.window.leave();
    }
    // Shift+Enter makes a new line. While an input method is composing, as for Japanese or
    // Chinese, Enter confirms the characters and must not send.
    if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return;
    event.preventDefault();
    void talk.send();
  };
  const take = (event: ClipboardEvent | DragEvent, { files: given }: DataTransfer) => {
    // Returns before anything is prevented, so plain text is pasted or dropped by the browser as
    // usual.
    if (given.length === 0) return;
    event.preventDefault();
    // Keeps handlers further out from taking the same files a second time.
    event.stopPropagation();
    // The files are copied into an array at once, as the browser empties the transfer when the
    // event is over and attaching goes on after that.
    void talk.attachDropped([...given]).catch(fail);
  };
  // The field grows with the draft between 2 and 10 rows: one line gives 2, five give 5, fourteen
  // give 10. While the agent runs, Stop is there, and Send joins it as soon as something is
  // written; a message held for later stands above with a way to take it back.
  return (
    <div className="chat-writing">
      {nextMessage !== undefined && (
        <div className="chat-held">
          <span>{tr('Goes next: {text}', { text: withoutDocument(nextMessage) })}</span>
          <Button size="small" appearance="subtle" onClick={() => talk.takeBack()}>
            {tr('Edit')}
          </Button>
        </div>
      )}
      {problem && (
        <div className="chat-failure" role="alert">
          <p>{problem}</p>
          <Button size="small" onClick={() => void talk.send()}>
            {tr('Try Again')}
          </Button>
        </div>
      )}
      <SkillList choice={choice} />
      <div className="chat-box">
        {files.map(file => (
          <button
            key={file}
            type="button"
            className="chat-file"
            aria-label={tr('Leave {name} out', { name: nameOf(file) })}
            onClick={() => talk.detach(file)}
          >
            <FilePicture path={file} find={path => talk.attachedPicture(path)} />
            <span>{nameOf(file)}</span> <Icon name="Dismiss" />
          </button>
        ))}
        <textarea
          ref={field}
          value={draft}
          rows={Math.min(10, Math.max(2, draft.split('\n').length))}
          aria-label={tr('Message to the agent')}
          placeholder={tr('What should be done?')}
          onChange={({ target }) => {
            // Text and caret are taken from the same event, so the choice of skills does not look
            // at a new draft with an old caret.
            setCaret(target.selectionStart);
            talk.write(target.value);
          }}
          onSelect={event => setCaret(event.currentTarget.selectionStart)}
          onKeyDown={press}
          onPaste={event => {
            // Cells copied from a spreadsheet bring text and a picture; here the text wins and the
            // browser pastes it. A picture without text is attached as a file.
            if (!isCopiedText(event.clipboardData)) take(event, event.clipboardData);
          }}
          onDragOver={event => event.preventDefault()}
          onDrop={event => take(event, event.dataTransfer)}
        />
        <div className="chat-tools">
          <Button
            size="small"
            appearance="subtle"
            icon={<Icon name="Attach" />}
            title={tr('Attach Files…')}
            onClick={() => void talk.attach().catch(fail)}
          />
          <ModelChoice talk={talk} />
          <span className="chat-space" />
          {isRunning && (
            <Button size="small" icon={<Icon name="Stop" />} title={tr('Stop')} onClick={() => talk.stop()} />
          )}
          {(!isRunning || draft.trim()) && (
            <Button
              size="small"
              appearance="primary"
              icon={<Icon name="Send" />}
              aria-label={tr('Send')}
              title={isRunning ? tr('Send when the agent is done') : tr('Send')}
              disabled={!draft.trim() || sending}
              onClick={() => void talk.send()}
            />
          )}
        </div>
      </div>
    </div>
  );
}

/** Office programs put a picture of copied text and cells beside them. */
const isCopiedText = (data: DataTransfer) =>
  data.types.includes('text/html') && data.getData('text/plain').trim() !== '';

/**
 * Splits at both kinds of slash, so paths of Windows work as well: "a\b/Q3.xlsx" gives "Q3.xlsx".
 * A split has at least one part, so there is a last one.
 */
const nameOf = (path: string) => path.split(/[\\/]/).at(-1)!;

function ModelChoice({ talk }: { readonly talk: Talk }) {
  const { model, effort, models } = useParts(talk, ({ chat, models }) => ({
    model: chat?.model,
    effort: chat?.effort,
    models,
  }));
  // Until the chat and the list of models are there, neither choice is drawn.
  if (model === undefined || effort === undefined || !models) return null;
  // Providers that could answer now; a model of any other is not offered unless the chat already
  // uses it.
  const ready = new Set(models.providers.filter(status => status.ready).map(({ provider }) => provider));
  const chosen = new Set(models.loadout.models.map(({ id }) => id));
  // Who never chose any is offered all that can run.
  const isAny = models.loadout.updatedAt === 0;
  const isOffered = ({ id, provider }: CatalogueModel) => ready.has(provider) && (isAny || chosen.has(id));
  // The chat's present model stays in the list even if its provider is no longer ready or it is
  // not among the chosen. Otherwise the field would have a value without an option and show some
  // other model. The order is that of the catalogue.
  const offered = MODEL_CATALOGUE.filter(each => isOffered(each) || each.id === model);
  const efforts = effortNames();
  // Model and effort are set together, so each field passes on the present value of the other.
  return (
    <>
      <Select
        size="small"
        appearance="filled-lighter"
        aria-label={tr('Model')}
        value={model}
        onChange={(_, { value }) => talk.choose(value, effort)}
      >
        {offered.map(({ id, name }) => (
          <option key={id} value={id}>
            {name}
          </option>
        ))}
      </Select>
      <Select
        size="small"
        appearance="filled-lighter"
        aria-label={tr('Effort')}
        value={effort}
        onChange={(_, { value }) => talk.choose(model, value)}
      >
        {MODEL_EFFORTS.map(each => (
          <option key={each} value={each}>
            {efforts[each]}
          </option>
        ))}
      </Select>
    </>
  );
}
