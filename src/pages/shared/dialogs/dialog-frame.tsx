// The frame of dialogs: a title by which it is pulled aside, what is shown, and buttons below it.
import {
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
} from '@fluentui/react-components';
import {
  type CSSProperties,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useStore } from '#pages/shared/store.ts';
import { pointedField } from './pointed-field.ts';

const FIELDS = ':is(input, select, textarea, button):enabled';

/**
 * `close` is also called by Escape; a click beside the dialog changes nothing. `submit` is called by Enter in a field;
 * `look` names the style of the content. The field with `autoFocus` has the keyboard, else the first one.
 */
export function DialogFrame({
  title,
  width,
  look,
  close,
  submit,
  actions,
  children,
}: {
  readonly title: string;
  readonly width: CSSProperties['width'];
  readonly look: string;
  readonly close: () => void;
  readonly submit?: () => void;
  readonly actions: ReactNode;
  readonly children: ReactNode;
}) {
  const fields = useRef<HTMLFormElement>(null);
  const focused = useRef<Element | null>(null);
  /** What has the keyboard, until a person leaves it. */
  const keyboard = useRef<Element | null>(null);
  const { place, pull } = usePulled();
  const isPointing = useStore(pointedField) !== undefined;
  // The dialog itself goes to its first field when it opens.
  useEffect(() => {
    if (focused.current instanceof HTMLElement) focused.current.focus();
    // What is typed takes the place of what the field begins with.
    if (focused.current instanceof HTMLInputElement) focused.current.select();
  }, []);
  // A button that works only once, or that removes the row it stands in, would take the keyboard along.
  useLayoutEffect(() => {
    const last = keyboard.current;
    if (!last || (last.isConnected && !last.matches(':disabled'))) return;
    keyboard.current = null;
    fields.current?.querySelector<HTMLElement>(FIELDS)?.focus();
  });
  return (
    <Dialog open onOpenChange={(_, { type }) => type === 'escapeKeyDown' && close()}>
      <DialogSurface
        aria-describedby={undefined}
        style={{ width, maxWidth: '90vw', translate: `${place.x}px ${place.y}px` }}
        backdrop={{ style: isPointing ? { clipPath: aroundDocument() } : {} }}
      >
        <form
          ref={form => {
            fields.current = form;
            if (form?.contains(document.activeElement)) focused.current ??= document.activeElement;
          }}
          onSubmit={event => {
            event.preventDefault();
            submit?.();
          }}
          onKeyDownCapture={agreeInList}
          onFocus={({ target, currentTarget }) => {
            keyboard.current = currentTarget.contains(target) ? target : null;
          }}
          onBlur={() => {
            keyboard.current = null;
          }}
        >
          <DialogBody>
            <DialogTitle
              className="dialog-title"
              action={null}
              onPointerDown={pull}
              // The field that was typed into keeps the keyboard.
              onMouseDown={event => event.preventDefault()}
            >
              {title}
            </DialogTitle>
            <DialogContent className={look}>{children}</DialogContent>
            {/* Four buttons with long names need a second row. */}
            <DialogActions fluid style={{ flexWrap: 'wrap' }}>
              {actions}
            </DialogActions>
          </DialogBody>
        </form>
      </DialogSurface>
    </Dialog>
  );
}

/**
 * Enter agrees in a closed list, too, where it would open: Alt+↓ and the blank key do that. In an open one, the option is
 * chosen already.
 */
function agreeInList(event: KeyboardEvent<HTMLFormElement>): void {
  const field = event.target as HTMLElement;
  const agree = event.currentTarget.querySelector<HTMLButtonElement>('button[type="submit"]');
  const isChosen = field.matches(
    'select, [role="combobox"]:not([aria-expanded="true"]), [role="option"][aria-selected="true"]',
  );
  if (event.key !== 'Enter' || !agree || !isChosen) return;
  event.preventDefault();
  event.stopPropagation();
  // What was typed is taken on leaving the field.
  if (field.matches('input')) {
    agree.focus();
    setTimeout(() => agree.click());
  } else agree.click();
}

/** How far a dialog was pulled from its place; its title always stays within the window. */
function usePulled() {
  const [place, setPlace] = useState({ x: 0, y: 0 });
  const pull = (start: PointerEvent<HTMLElement>) => {
    if (start.button !== 0) return;
    const title = start.currentTarget;
    const { left, right, top, bottom } = title.getBoundingClientRect();
    const least = 60;
    const within = (by: number, from: number, to: number) => Math.max(from, Math.min(by, to));
    title.setPointerCapture(start.pointerId);
    title.onpointermove = event => {
      const x = within(event.clientX - start.clientX, least - right, innerWidth - least - left);
      const y = within(event.clientY - start.clientY, -top, innerHeight - bottom);
      setPlace({ x: place.x + x, y: place.y + y });
    };
    title.onlostpointercapture = () => {
      title.onpointermove = null;
    };
  };
  return { place, pull };
}

/** The shade behind a dialog, with an opening over the document that is pointed at. */
function aroundDocument(): string {
  const shown = [...document.querySelectorAll('[data-takes-pointing]')].filter(each =>
    each.checkVisibility(),
  );
  const openings = shown.map(element => {
    const { left, top, right, bottom } = element.getBoundingClientRect();
    return `M${left} ${top}V${bottom}H${right}V${top}Z`;
  });
  return `path(evenodd, "M0 0H${innerWidth}V${innerHeight}H0Z ${openings.join(' ')}")`;
}
