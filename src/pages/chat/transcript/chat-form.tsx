// A form that the agent put into the chat.
import { Button, Checkbox, Field, Input, Select, Textarea } from '@fluentui/react-components';
import { type ReactNode, useState } from 'react';
import type { Talk } from '#pages/chat/talk.ts';
import type { FormItem } from '#shared/chat/items.ts';
import {
  componentsIn,
  isInput,
  type UiAction,
  type UiBlock,
  type UiComponent,
} from '#shared/chat/ui-block.ts';
import { tr } from '#types/tr.ts';
import { FilePicture } from './file-picture.tsx';

/**
 * Keyed by the label that the person sees, so components with the same label share one value.
 */
type Values = Readonly<Record<string, string | boolean>>;

/** What a field holds before anybody touched it. */
function firstValue(component: UiComponent): string | boolean {
  // A choice without a value starts at its first option, the one a select shows anyway, so that an
  // untouched field is sent as it looks. Numbers become text here: 3 is held as "3".
  if (component.type === 'Checkbox') return component.value ?? false;
  if (component.type === 'Choice') return component.value ?? component.options[0]!;
  return 'value' in component ? String(component.value ?? '') : '';
}

/**
 * Components without a label get an empty one; the branches that draw them don't use the value
 * looked up with it.
 */
const labelOf = (component: UiComponent) => ('label' in component ? component.label : '');

export function ChatForm({ item, talk }: { readonly item: FormItem; readonly talk: Talk }) {
  const { title, root } = item.block as unknown as UiBlock;
  const inputs = [...componentsIn(root)].filter(isInput);
  const sent = item.submitted as Values | undefined;
  const [typed, setTyped] = useState<Values>({});
  // An answered form shows what was sent and nothing else. Until then, what was typed is spread
  // last and so wins over the first values, which are worked out anew at each drawing.
  const values = sent ?? {
    ...Object.fromEntries(inputs.map(each => [labelOf(each), firstValue(each)])),
    ...typed,
  };
  // Compared with undefined because a form without inputs is answered with an empty object, which
  // counts too.
  const isAnswered = sent !== undefined;

  // The values of the whole block go along whichever button was pressed; the action decides only
  // the text of the message. A ticked "Urgent" and a "Size" of "M" give the lines "Urgent: Yes"
  // and "Size: M". Without any inputs the text is "Done".
  const answer = (action: UiAction) => {
    const lines = Object.entries(values).map(([label, value]) => {
      const told = typeof value === 'boolean' ? (value ? tr('Yes') : tr('No')) : value;
      return `${label}: ${told}`;
    });
    talk.submitForm(item.id, values, action.type === 'send' ? action.text : lines.join('\n') || tr('Done'));
  };
  // Keeps only fields that were touched; the others go on falling back to their first values.
  const set = (label: string, value: string | boolean) => setTyped({ ...typed, [label]: value });

  // Calls itself for the children of stacks and forms, where map hands over the position as the
  // key.
  const draw = (component: UiComponent, key: number): ReactNode => {
    const value = values[labelOf(component)];
    const text = String(value ?? '');
    switch (component.type) {
      case 'Stack':
        return (
          <div key={key} className="chat-stack" data-direction={component.direction ?? 'column'}>
            {component.children.map(draw)}
          </div>
        );
      case 'Form':
        return (
          <form
            key={key}
            className="chat-stack"
            onSubmit={event => {
              // Otherwise the browser would submit the form itself and load a page in place of
              // this one.
              event.preventDefault();
              answer({ type: 'submit' });
            }}
          >
            {component.children.map(draw)}
            <Button type="submit" appearance="primary" disabled={isAnswered}>
              {isAnswered ? tr('Sent') : (component.submitLabel ?? tr('Send'))}
            </Button>
          </form>
        );
      case 'Heading':
        return <h4 key={key}>{component.text}</h4>;
      case 'Text':
        return <p key={key}>{component.text}</p>;
      case 'Image':
        return (
          <FilePicture
            key={key}
            path={component.path}
            alt={component.alt ?? ''}
            find={address => talk.picture(address)}
          />
        );
      case 'Checkbox':
        // The change may also report "mixed", which is stored as false.
        return (
          <Checkbox
            key={key}
            label={component.label}
            checked={value === true}
            disabled={isAnswered}
            onChange={(_, { checked }) => set(component.label, checked === true)}
          />
        );
      case 'Button':
        return (
          <Button key={key} disabled={isAnswered} onClick={() => answer(component.action)}>
            {component.label}
          </Button>
        );
      case 'Choice':
        // The options have no value attribute, so their text is what gets chosen, and it must
        // differ between options because it is the key too.
        return (
          <Field key={key} label={component.label}>
            <Select
              value={text}
              disabled={isAnswered}
              onChange={(_, { value: chosen }) => set(component.label, chosen)}
            >
              {component.options.map(option => (
                <option key={option}>{option}</option>
              ))}
            </Select>
          </Field>
        );
      default: {
        // Text and number inputs end here. What is entered in either stays a string, also in the
        // submission.
        const shared = {
          value: text,
          disabled: isAnswered,
          onChange: (_: unknown, { value: entered }: { readonly value: string }) =>
            set(component.label, entered),
        };
        const isLong = component.type === 'TextInput' && component.multiline;
        const placeholder = component.type === 'TextInput' ? component.placeholder : undefined;
        return (
          <Field key={key} label={component.label}>
            {isLong ? (
              <Textarea {...shared} placeholder={placeholder} />
            ) : (
              <Input
                {...shared}
                placeholder={placeholder}
                type={component.type === 'NumberInput' ? 'number' : 'text'}
              />
            )}
          </Field>
        );
      }
    }
  };
  return (
    <section className="chat-form" aria-label={title ?? tr('Form')}>
      {title && <h4>{title}</h4>}
      {draw(root, 0)}
    </section>
  );
}
