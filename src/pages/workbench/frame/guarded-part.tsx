// Keeps a part of the window that can't be drawn from taking the others, and with them the documents, along.
import { Component, type ReactNode } from 'react';
import { tr } from '#types/tr.ts';

export class GuardedPart extends Component<
  { readonly children: ReactNode },
  { readonly hasFailed: boolean }
> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown): void {
    console.error('A part of the window could not be drawn:', error);
  }

  override render(): ReactNode {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <div className="failed-part" role="alert">
        {tr('This part of the window can’t be shown. Your documents stay as they are.')}
        <button type="button" onClick={() => this.setState({ hasFailed: false })}>
          {tr('Try Again')}
        </button>
      </div>
    );
  }
}
