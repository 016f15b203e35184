import type { ErrorInfo, RootOptions } from 'react-dom/client';

/** One road for every error of a drawing, whether a boundary caught it or none did. */
export function renderErrorOptions(report: (error: unknown, componentStack?: string) => void): RootOptions {
  const onError = (error: unknown, { componentStack }: ErrorInfo) => {
    console.error(error);
    report(error, componentStack);
  };
  return { onCaughtError: onError, onUncaughtError: onError };
}
