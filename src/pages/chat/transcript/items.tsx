// The items of a chat, one component for each kind.
import { Button } from '@fluentui/react-components';
import { memo, useEffect, useState } from 'react';
import { Formatted } from '#pages/chat/formatted/formatted.tsx';
import type { Talk } from '#pages/chat/talk.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { documentOf, withoutDocument } from '#shared/chat/document-line.ts';
import type {
  ApprovalItem,
  ChatItem,
  ErrorItem,
  Json,
  Notice,
  ResultItem,
  ToolItem,
  UserItem,
} from '#shared/chat/items.ts';
import { fileKindOf } from '#shared/documents/file-kind.ts';
import { tr } from '#types/tr.ts';
import { ArtifactCard } from './artifact-card.tsx';
import { AtWork } from './at-work.tsx';
import { ChatForm } from './chat-form.tsx';
import { FilePicture } from './file-picture.tsx';
import { durationText, stepText } from './step-text.ts';

/**
 * What the component for one kind of item gets: the item, narrowed to that kind, and the talk that
 * its buttons and openings report to.
 */
interface Drawn<Item> {
  readonly item: Item;
  readonly talk: Talk;
}

/**
 * Both depend on the items around this one, so Transcript works them out and hands them down as
 * plain booleans, which memo can compare.
 */
interface Placed {
  /** Nothing was said after it. */
  readonly isLast: boolean;
  /** The person has sent a message since, or the agent could go on by itself. */
  readonly isPast: boolean;
}

/**
 * memo compares the four props by identity, so an item is drawn again only when its object, the
 * talk or one of the flags changes. An item that was changed in place would stay on the screen as
 * it was; it has to arrive as a new object.
 */
export const DrawnItem = memo(({ item, talk, isLast, isPast }: Drawn<ChatItem> & Placed) => {
  switch (item.type) {
    case 'user':
      return <Message item={item} />;
    case 'assistant':
      return (
        <div className="chat-reply">
          <Formatted text={item.text} open={address => talk.openLink(address)} />
        </div>
      );
    case 'tool':
      return <Step item={item} talk={talk} isPast={isPast} />;
    case 'approval':
      return <Approval item={item} talk={talk} />;
    case 'result':
      return <Result item={item} talk={talk} isLast={isLast} />;
    case 'artifact':
      return <ArtifactCard item={item} talk={talk} />;
    case 'ui':
      return <ChatForm item={item} talk={talk} />;
    case 'error':
      return <Failure item={item} talk={talk} isLast={isLast} />;
    // A kind that has no component here takes up no room in the chat.
    default:
      return null;
  }
});

function Message({ item: { text, files = [] } }: { readonly item: UserItem }) {
  const path = documentOf(text);
  // The document that the text mentions comes first, by its last part alone, then the attached
  // files: with "docs/plan.docx" and ["a.png"] the small line reads "plan.docx, a.png".
  const beside = [...(path === undefined ? [] : [path.split('/').at(-1)!]), ...files];
  return (
    <div className="chat-message">
      <p>{withoutDocument(text)}</p>
      {beside.length > 0 && <small>{beside.join(', ')}</small>}
    </div>
  );
}

function Step({ item, talk, isPast }: Drawn<ToolItem> & Pick<Placed, 'isPast'>) {
  const [whole, setWhole] = useState<ToolItem>();
  const [isOpen, setOpen] = useState(false);
  const { status } = item;
  // Asks for the whole item only once the step is open and has ended. The status is among the
  // dependencies so that a step opened while it runs is asked for as soon as it is done or has
  // failed.
  useEffect(() => {
    if (!isOpen || status === 'running') return;
    // An answer that is no tool item is dropped, and the item from the transcript goes on being
    // shown.
    void talk.wholeItem(item.id).then(found => found?.type === 'tool' && setWhole(found));
  }, [isOpen, status, item.id, talk]);
  // Stands in until the whole item is there. Only the opened block reads it; the line, the reason
  // and the button keep to the item itself, which follows the chat.
  const shown = whole ?? item;
  return (
    <div className="chat-step" data-status={status}>
      <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        {status === 'running' ? <AtWork /> : <Icon name={status === 'done' ? 'Checkmark' : 'ErrorCircle'} />}
        <span>{stepText(item)}</span>
      </button>
      {status === 'error' && item.result && <p className="chat-reason">{item.result}</p>}
      {item.notice && !isPast && (
        <div className="chat-buttons">
          <Way notice={item.notice} talk={talk} />
        </div>
      )}
      {isOpen && (
        <pre>
          {JSON.stringify(shown.input, null, 2)}
          {shown.result !== undefined && `\n\n${shown.result}`}
        </pre>
      )}
    </div>
  );
}

/** What the person can do about it. */
function Way({ notice, talk }: { readonly notice: Notice; readonly talk: Talk }) {
  // The whole notice goes to the talk, not just its label. Step and Failure share this button.
  return (
    <Button size="small" appearance="primary" onClick={() => talk.act(notice)}>
      {notice.label}
    </Button>
  );
}

function Approval({ item, talk }: Drawn<ApprovalItem>) {
  const { id, tool, server, question, input, readOnly, status } = item;
  // Typed by the item's statuses, so a status that is added there will not compile until it has a
  // sentence in both sets. A question, where there is one, takes the place of the names of server
  // and tool.
  const answers: Readonly<Record<ApprovalItem['status'], string>> = question
    ? {
        pending: question,
        allowed: tr('You allowed this: {question}', { question }),
        declined: tr('You didn’t allow this: {question}', { question }),
        cancelled: tr('This was not done: {question}', { question }),
      }
    : {
        pending: tr('“{server}” wants to use {tool}.', { server, tool }),
        allowed: tr('You allowed {tool}.', { tool }),
        declined: tr('You didn’t allow {tool}.', { tool }),
        cancelled: tr('{tool} was not used.', { tool }),
      };
  // Only an open question is announced as an alert and shows its input and buttons; once answered,
  // one quiet sentence remains.
  const isPending = status === 'pending';
  return (
    <div className={isPending ? 'chat-question' : 'chat-reason'} role={isPending ? 'alert' : undefined}>
      <p>
        {answers[status]}
        {isPending && readOnly && ` ${tr('It says that this only reads.')}`}
      </p>
      {isPending && input !== undefined && <pre>{inputText(input)}</pre>}
      {isPending && (
        <div className="chat-buttons">
          {/* It comes while the person writes somewhere: a blank that they type must not agree to anything. */}
          <Button size="small" appearance="primary" onClick={() => talk.answer(id, true)}>
            {tr('Allow')}
          </Button>
          <Button size="small" onClick={() => talk.answer(id, false)}>
            {tr('Don’t Allow')}
          </Button>
        </div>
      )}
    </div>
  );
}

/** Texts as they are; a single one, such as an address, stands for itself. */
function inputText(input: Json): string {
  // Object.entries throws on null, hence the empty object. The length is tested as well because
  // every() holds for an empty list: null and {} are thus written as JSON, like an input with a
  // number or an object in it.
  const texts = Object.entries(input ?? {});
  if (texts.length === 0 || !texts.every(([, text]) => typeof text === 'string'))
    return JSON.stringify(input, null, 2);
  // {url: "x"} gives just "x", while {to: "Ann", body: "Hi "} gives each name on a line of its own
  // with its trimmed text below, and a blank line between the two.
  return texts.length === 1
    ? String(texts[0]![1])
    : texts.map(([name, text]) => `${name}:\n${String(text).trim()}`).join('\n\n');
}

function Result({ item, talk, isLast }: Drawn<ResultItem> & { readonly isLast: boolean }) {
  const { durationMs, turn, changes, stopped, interrupted, undone } = item;
  // Being cut off outranks being stopped, and it alone shows no time.
  const state = interrupted
    ? tr('Cut off when kestro ended')
    : stopped
      ? tr('Stopped after {time}', { time: durationText(durationMs) })
      : durationText(durationMs);
  // A removed file is struck through and cannot be opened, and after an undo none of them can; a
  // picture is asked for only where the button still works. Undo needs a turn to name to the talk,
  // so a result without one has no such button.
  return (
    <div className="chat-result">
      <span>{state}</span>
      {changes.map(({ path, kind }) => (
        <button
          key={path}
          type="button"
          className="chat-file"
          title={path}
          disabled={kind === 'removed' || undone}
          onClick={() => talk.openFile(path)}
        >
          {kind !== 'removed' && !undone && fileKindOf(path) === 'pptx' && (
            <FilePicture path={path} find={file => talk.picture(file)} />
          )}
          {kind === 'removed' ? <del>{path.split('/').at(-1)}</del> : <span>{path.split('/').at(-1)}</span>}
        </button>
      ))}
      <span className="chat-space" />
      {interrupted && isLast && (
        <Button size="small" appearance="primary" onClick={() => talk.goOn()}>
          {tr('Continue')}
        </Button>
      )}
      {turn && (
        <Button
          size="small"
          appearance="subtle"
          icon={<Icon name="ArrowUndo" />}
          disabled={undone === true}
          onClick={() => talk.undo(turn)}
        >
          {undone ? tr('Undone') : tr('Undo')}
        </Button>
      )}
    </div>
  );
}

/**
 * Trying again is the same call as Continue in Result, and like it is offered only at the end of
 * the chat. The notice's button stays wherever the failure stands, unlike the one in Step, which
 * goes once the step is past.
 */
function Failure({ item, talk, isLast }: Drawn<ErrorItem> & { readonly isLast: boolean }) {
  return (
    <div className="chat-failure" role="alert">
      <p>{item.message}</p>
      <div className="chat-buttons">
        {item.notice && <Way notice={item.notice} talk={talk} />}
        {item.canRetry && isLast && (
          <Button size="small" onClick={() => talk.goOn()}>
            {tr('Try Again')}
          </Button>
        )}
      </div>
    </div>
  );
}
