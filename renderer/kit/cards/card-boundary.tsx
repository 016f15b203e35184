import { Component, type ReactNode } from 'react';
import { InlineError } from '../feedback/inline-error.tsx';
import { t } from '../translator.ts';

interface CardBoundaryProps {
  /** What is drawn. When it is replaced, drawing is tried again. */
  of: unknown;
  /** What stands in its place when it can't be drawn. */
  instead?: ReactNode;
  children: ReactNode;
}

interface Attempt {
  of: unknown;
  failed: boolean;
}

/** A card holds what others wrote. One that can't be drawn says so in its place, and the conversation stays. */
export class CardBoundary extends Component<CardBoundaryProps, Attempt> {
  static getDerivedStateFromError() {
    return { failed: true };
  }

  static getDerivedStateFromProps({ of }: CardBoundaryProps, last: Attempt) {
    return of === last.of ? null : { of, failed: false };
  }

  override state: Attempt = { of: this.props.of, failed: false };

  override render() {
    const { instead = <InlineError>{t('ui.went-wrong')}</InlineError>, children } = this.props;
    return this.state.failed ? instead : children;
  }
}
