// A page of the internet in a tab. It is a picture here: what the person does goes to the browser that has the page.
import { Button, Input, Spinner } from '@fluentui/react-components';
import { type KeyboardEvent, type PointerEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { kestro } from '#bridge/kestro.ts';
import { Icon } from '#pages/shared/icons/icon.tsx';
import { useStore } from '#pages/shared/store.ts';
import { useWorkbench } from '#pages/workbench/frame/use-workbench.ts';
import { type WebTab, webPictures } from '#pages/workbench/state/page-tabs.ts';
import type { PageInput } from '#shared/agent/web-input.ts';
import { IPC } from '#shared/channels.ts';
import { tr } from '#types/tr.ts';

/**
 * A tab behind another one keeps its address bar, and with it a half-typed address, because the
 * element is only hidden. The picture is taken out instead, so its size observer and wheel
 * listener end when the tab leaves the front and start anew when it returns.
 */
export function WebPage({ tab, isFront }: { readonly tab: WebTab; readonly isFront: boolean }) {
  return (
    <div className="document" hidden={!isFront}>
      <main className="document-middle artifact-page" data-region aria-label={tab.name}>
        <AddressBar tab={tab} />
        {isFront && <Picture tab={tab} />}
      </main>
    </div>
  );
}

function AddressBar({ tab: { browserId, facts, isBusy } }: { readonly tab: WebTab }) {
  const { questions } = useWorkbench();
  const [address, setAddress] = useState(facts.url);
  // When the page goes to another address, that replaces what stands in the field, even a
  // half-typed one. While the address stays the same, typing is left alone.
  useEffect(() => setAddress(facts.url), [facts.url]);
  // The form passes an address and the buttons pass a step, both in the same request. Nobody waits
  // for it, so a failure has to be shown here.
  const go = (to: { readonly address?: string; readonly step?: number }) =>
    void kestro()
      .request(IPC.goInWebTab, { browserId, ...to })
      .catch(error => questions.showError(error));
  // The number is sent as the step and serves as the button's key, so no two may be equal: -1 goes
  // back, 1 forward, and 0 loads the same page again.
  const steps = [
    [-1, 'ArrowLeft', tr('Back')],
    [1, 'ArrowRight', tr('Forward')],
    [0, 'ArrowClockwise', tr('Reload')],
  ] as const;
  return (
    <form
      className="artifact-bar"
      onSubmit={event => {
        // Otherwise the browser would submit the form itself and load the whole window anew.
        event.preventDefault();
        go({ address });
      }}
    >
      {steps.map(([step, icon, label]) => (
        <Button
          key={step}
          appearance="subtle"
          size="small"
          icon={<Icon name={icon} />}
          title={label}
          onClick={() => go({ step })}
        />
      ))}
      <Input
        className="web-address"
        size="small"
        value={address}
        aria-label={tr('Address')}
        onChange={(_, { value }) => setAddress(value)}
      />
      {(facts.isLoading || isBusy) && <Spinner size="extra-tiny" />}
      {isBusy && <span role="status">{tr('The agent works here')}</span>}
    </form>
  );
}

/**
 * Each key has a bit of its own, so any combination fits in one number: Ctrl with Shift gives 2 +
 * 8 = 10.
 */
const modifiersOf = (event: { altKey: boolean; ctrlKey: boolean; metaKey: boolean; shiftKey: boolean }) =>
  Number(event.altKey) + 2 * Number(event.ctrlKey) + 4 * Number(event.metaKey) + 8 * Number(event.shiftKey);

/**
 * The place in the list is the number that the browser gives the button: 0, 1 and 2.
 */
const buttons = ['left', 'middle', 'right'];

/**
 * Shows the latest picture kept for this browser and sends pointer, wheel, keys, pasted text and
 * size the other way. Nothing is drawn in answer to input here; a change is seen when the store
 * gets another picture.
 */
function Picture({ tab: { browserId, name, pointer } }: { readonly tab: WebTab }) {
  const picture = useStore(webPictures)[browserId];
  const host = useRef<HTMLDivElement>(null);
  const send = (input: PageInput) => kestro().message(IPC.webTabInput, { browserId, input });
  useLayoutEffect(() => {
    const element = host.current!;
    // An observer reports once as soon as it begins to observe, so the browser learns the size
    // when the picture appears, and after that at each change.
    const resized = new ResizeObserver(() => {
      const { clientWidth: width, clientHeight: height } = element;
      // An element that isn't laid out measures 0 by 0; no such size is sent.
      if (width > 0 && height > 0) kestro().message(IPC.webTabInput, { browserId, size: { width, height } });
    });
    resized.observe(element);
    // React listens to wheels without a say in what the window does with them.
    const wheel = (event: WheelEvent) => {
      event.preventDefault();
      const { offsetX: x, offsetY: y, deltaX, deltaY } = event;
      kestro().message(IPC.webTabInput, {
        browserId,
        input: { kind: 'mouse', type: 'mouseWheel', x, y, deltaX, deltaY },
      });
    };
    element.addEventListener('wheel', wheel, { passive: false });
    // Runs when the picture goes away and before the effect starts for another `browserId`; a
    // listener left behind would go on sending wheels to the earlier browser.
    return () => {
      resized.disconnect();
      element.removeEventListener('wheel', wheel);
    };
  }, [browserId]);
  const mouse = (type: string) => (event: PointerEvent<HTMLElement>) => {
    const { offsetX: x, offsetY: y } = event.nativeEvent;
    // A mere move has -1 as its button, which has no place in the list.
    const button = type === 'mouseMoved' ? 'none' : buttons[event.button];
    // A `detail` of 0 is sent as one click.
    send({ kind: 'mouse', type, x, y, button, clickCount: event.detail || 1, modifiers: modifiersOf(event) });
  };
  const key = (type: 'keyDown' | 'keyUp') => (event: KeyboardEvent<HTMLElement>) => {
    // Keys of the window, such as those that close a tab, stay the window's.
    if (event.ctrlKey && !/^[acvxz]$/i.test(event.key)) return;
    // From here on the key is the page's: the window neither acts on it by default nor hears it in
    // handlers further out. Ctrl+W, for instance, has left above and takes its usual way.
    event.preventDefault();
    event.stopPropagation();
    // Only keys that write something have text: "a" gives "a" and Enter a carriage return, while
    // ArrowLeft, whose name is longer than one letter, and Ctrl+A give none.
    const text =
      event.key === 'Enter' ? '\r' : event.key.length === 1 && !event.ctrlKey ? event.key : undefined;
    const { key: pressed, code, keyCode } = event;
    // The text goes along with the press alone; the release names the same key without it.
    send({
      kind: 'key',
      type,
      key: pressed,
      code,
      windowsVirtualKeyCode: keyCode,
      modifiers: modifiersOf(event),
      ...(type === 'keyDown' && text !== undefined && { text }),
    });
  };
  return (
    <div
      className="web-picture"
      ref={host}
      role="application"
      aria-label={name}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the page in it takes keys
      tabIndex={0}
      onPointerDown={mouse('mousePressed')}
      onPointerUp={mouse('mouseReleased')}
      onPointerMove={mouse('mouseMoved')}
      onKeyDown={key('keyDown')}
      onKeyUp={key('keyUp')}
      onPaste={event =>
        kestro().message(IPC.webTabInput, { browserId, text: event.clipboardData.getData('text') })
      }
    >
      {picture && <img src={`data:image/jpeg;base64,${picture}`} alt="" draggable={false} />}
      {pointer && (
        <span
          className="web-pointer"
          style={{
            left: pointer.rect.x,
            top: pointer.rect.y,
            width: pointer.rect.width,
            height: pointer.rect.height,
          }}
        >
          <small>{pointer.label}</small>
        </span>
      )}
    </div>
  );
}
