// What was said and done in a chat. It follows what comes, until the person scrolls up to read.
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { Talk } from '#pages/chat/talk.ts';
import { useParts } from '#pages/shared/store.ts';
import type { ChatSnapshot } from '#shared/chat/events.ts';
import { tr } from '#types/tr.ts';
import { AtWork } from './at-work.tsx';
import { copyPlainly } from './copied-text.ts';
import { DrawnItem } from './items.tsx';
import { durationText, wentOn } from './step-text.ts';

const nearEnd = 40;

export function Transcript({ talk }: { readonly talk: Talk }) {
  const { chat } = useParts(talk, ({ chat }) => ({ chat }));
  return chat && <Conversation chat={chat} talk={talk} />;
}

function Conversation({ chat, talk }: { readonly chat: ChatSnapshot; readonly talk: Talk }) {
  const scroller = useRef<HTMLDivElement>(null);
  const follows = useRef(true);
  const top = useRef(0);
  const { id, items } = chat;
  const said = items.findLast(({ type }) => type === 'user')?.id;
  // Whoever sends a message wants to see what becomes of it, wherever they were reading.
  useLayoutEffect(() => {
    follows.current = Boolean(id || said);
  }, [id, said]);
  const follow = () => {
    const element = scroller.current!;
    if (follows.current) element.scrollTop = element.scrollHeight;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change may have made it longer
  useLayoutEffect(follow, [chat]);
  // Fonts and pictures make it longer once they are there, and a longer message leaves it less room.
  useEffect(() => {
    const element = scroller.current!;
    const observer = new ResizeObserver(() => {
      if (follows.current) element.scrollTop = element.scrollHeight;
    });
    observer.observe(element);
    observer.observe(element.firstElementChild!);
    return () => observer.disconnect();
  }, []);
  const lastMessage = items.findLastIndex(({ type }) => type === 'user');
  const lastSaid = items.findLastIndex(({ type }) => type === 'user' || type === 'assistant');
  return (
    <div
      className="chat-transcript"
      ref={scroller}
      role="log"
      aria-label={tr('Conversation')}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls by keys
      tabIndex={0}
      onCopy={event => copyPlainly(event) && event.preventDefault()}
      onScroll={({ currentTarget: { scrollTop, scrollHeight, clientHeight } }) => {
        // What came meanwhile leaves the end far away, too.
        if (scrollHeight - scrollTop - clientHeight < nearEnd) follows.current = true;
        else if (scrollTop < top.current) follows.current = false;
        top.current = scrollTop;
      }}
    >
      <div className="chat-items">
        {items.map((item, at) => (
          <DrawnItem
            key={item.id}
            item={item}
            talk={talk}
            isLast={at > lastSaid && !chat.running}
            isPast={at < lastMessage || wentOn(items, at)}
          />
        ))}
        {chat.running && <Working chat={chat} />}
      </div>
    </div>
  );
}

function Working({ chat: { items, queued, startedAt } }: { readonly chat: ChatSnapshot }) {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000);
    return () => clearInterval(timer);
  }, []);
  if (items.some(item => item.type === 'approval' && item.status === 'pending'))
    return <div className="chat-working">{tr('Waits for your answer')}</div>;
  const text = queued
    ? tr('Waits until another chat is done')
    : tr('Working… {time}', { time: durationText(startedAt === undefined ? 0 : now - startedAt) });
  return (
    <div className="chat-working">
      <AtWork />
      {/* A screen reader would read out each second. */}
      <span aria-hidden={!queued}>{text}</span>
      {!queued && <span className="unseen">{tr('The agent is working')}</span>}
    </div>
  );
}
