// The window's questions, one at a time: a message with buttons, the main one last, or a line to type.
import {
  Button,
  Dialog,
  DialogActions,
  DialogBody,
  DialogContent,
  DialogSurface,
  DialogTitle,
  Field,
  Input,
} from '@fluentui/react-components';
import { useEffect, useRef, useState } from 'react';
import { useStore } from '#pages/shared/store.ts';
import type { Question } from '#pages/workbench/state/questions.ts';
import { tr } from '#types/tr.ts';
import { useWorkbench } from './use-workbench.ts';

/**
 * Shows the first question waiting in the store as a dialog and passes the person's reply to that
 * question's `answer`. A reply is the index of a button together with the typed text. The
 * question's id is the key, so the next question mounts anew with its own text, focus and memory
 * of where the keys were.
 */
export function QuestionDialog() {
  const { questions } = useStore(useWorkbench().questions.shown);
  const [question] = questions;
  return question ? <OneQuestion key={question.id} question={question} /> : null;
}

/**
 * Button 0 is the main one throughout: it submits the form, so Enter in the text field answers 0,
 * and it alone takes the primary look. The buttons are reversed only for display, after their
 * indexes are fixed.
 */
function OneQuestion({ question }: { readonly question: Question }) {
  const { kind, message, detail, problem, buttons, isExpected, atEscape, label, answer } = question;
  const agree = useRef<HTMLButtonElement>(null);
  // The dialog itself goes to its first button when it opens.
  useEffect(() => {
    // Only an expected answer puts the focus on the main button, where Enter would agree at once.
    if (isExpected) agree.current?.focus();
  }, [isExpected]);
  // Later changes of `question.text` don't reach the field, as the initial value is read at
  // mounting only.
  const [text, setText] = useState(question.text ?? '');
  const typed = kind === 'text' || kind === 'password';
  // Escape gives the question's own choice for it, or else the last button: with three buttons and
  // no `atEscape`, that is 2.
  const dismiss = () => answer(atEscape ?? buttons.length - 1, text);
  useKeysBack();
  return (
    <Dialog
      open
      modalType={typed ? 'modal' : 'alert'}
      onOpenChange={(_, { type }) => type === 'escapeKeyDown' && dismiss()}
    >
      <DialogSurface className="question" aria-describedby={undefined}>
        <form
          onSubmit={event => {
            // Without this the browser would submit the form itself and load the page again.
            event.preventDefault();
            answer(0, text);
          }}
        >
          <DialogBody>
            <DialogTitle action={null}>{message}</DialogTitle>
            <DialogContent>
              {typed ? (
                <Field
                  label={kind === 'password' ? tr('Password') : (label ?? tr('Name'))}
                  hint={detail}
                  validationMessage={problem}
                  validationState={problem ? 'error' : 'none'}
                >
                  <Input
                    autoFocus
                    type={kind}
                    value={text}
                    // As long as a file's name can be; an address may be longer.
                    maxLength={label ? undefined : 255}
                    onFocus={event => selectStem(event.currentTarget)}
                    onChange={(_, { value }) => setText(value)}
                  />
                </Field>
              ) : (
                <span style={{ whiteSpace: 'pre-line' }}>{detail}</span>
              )}
            </DialogContent>
            <DialogActions fluid={false}>
              {buttons
                .map((label, place) => (
                  <Button
                    key={label}
                    type={place === 0 ? 'submit' : 'button'}
                    appearance={place === 0 ? 'primary' : 'secondary'}
                    ref={place === 0 ? agree : undefined}
                    onClick={place === 0 ? undefined : () => answer(place, text)}
                  >
                    {label}
                  </Button>
                ))
                .toReversed()}
            </DialogActions>
          </DialogBody>
        </form>
      </DialogSurface>
    </Dialog>
  );
}

/** A question that came over another dialog leads back to where the person was in it. */
function useKeysBack(): void {
  // Read during the first render, before the dialog's own field or button takes the focus.
  const [before] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      // Outside a dialog nothing is given back here. The timeout lets the closing dialog finish
      // first.
      const isInDialog = before instanceof HTMLElement && before.closest('[role="dialog"]') !== null;
      if (isInDialog) setTimeout(() => before.focus());
    },
    [before],
  );
}

/** A file's name is typed anew more often than its extension. */
function selectStem(input: HTMLInputElement): void {
  // In "report.final.docx" the last dot is at 12, so "report.final" is selected. A name such as
  // ".env" has it at 0 and is selected whole, as is one without a dot.
  const dot = input.value.lastIndexOf('.');
  input.setSelectionRange(0, dot > 0 ? dot : input.value.length);
}
