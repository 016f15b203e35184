/**
 * A window that is made before the saved ones are back would take the place of the first of them, and write their
 * file anew. So whatever shows a window waits here while the launch still reads the credential.
 */
export function createLaunchGate() {
  let waiting: (() => unknown)[] | undefined = [];

  return {
    after:
      <Arguments extends unknown[]>(show: (...args: Arguments) => unknown) =>
      (...args: Arguments): void => {
        if (waiting) waiting.push(() => show(...args));
        else show(...args);
      },
    open(): void {
      const shows = waiting ?? [];
      waiting = undefined;
      for (const show of shows) show();
    },
  };
}
