// Parts of panes in which values are typed.
import { Field, Input } from '@fluentui/react-components';
import { type ReactNode, useEffect, useState } from 'react';

export function Section({ title, children }: { readonly title: string; readonly children: ReactNode }) {
  return (
    <section>
      <h3>{title}</h3>
      <div>{children}</div>
    </section>
  );
}

/** Takes effect when the person is done: with Enter, or on leaving the field. */
export function ValueField({
  label,
  shown,
  take,
}: {
  readonly label: string;
  readonly shown: string;
  /** Answers whether the text means something here. */
  readonly take: (text: string) => boolean;
}) {
  const [text, setText] = useState(shown);
  useEffect(() => setText(shown), [shown]);
  const finish = () => {
    if (text !== shown && !take(text)) setText(shown);
  };
  return (
    <Field label={label} size="small">
      <Input
        size="small"
        value={text}
        onChange={(_, { value }) => setText(value)}
        onBlur={finish}
        onKeyDown={({ key }) => key === 'Enter' && finish()}
      />
    </Field>
  );
}
