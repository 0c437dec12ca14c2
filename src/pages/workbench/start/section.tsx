// A part of the Start screen under its title.
import type { ReactNode } from 'react';

export function Section({
  title,
  children,
  side,
}: {
  readonly title: string;
  readonly children: ReactNode;
  readonly side?: ReactNode;
}) {
  return (
    <section aria-label={title}>
      <div className="start-title">
        <h2>{title}</h2>
        {side}
      </div>
      {children}
    </section>
  );
}
