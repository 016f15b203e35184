/**
 * One attempt at a time to get a lost source back. An attempt that a change of devices overtakes may have looked at
 * the old devices, so such a change earns another one.
 */
export interface Recovery {
  run: () => void;
  runForDeviceChange: () => void;
  /** For a new recording: what is still under way belongs to the last one. */
  reset: () => void;
}

/** `attempt` gives nothing when there is nothing to do, and never fails. */
export function createRecovery(attempt: () => Promise<void> | undefined): Recovery {
  let underWay: Promise<void> | undefined;
  let runsAgain = false;

  function run(): void {
    if (underWay) return;
    const begun = attempt();
    underWay = begun;
    void begun?.then(() => {
      if (underWay !== begun) return;
      const again = runsAgain;
      reset();
      if (again) run();
    });
  }

  function reset(): void {
    underWay = undefined;
    runsAgain = false;
  }

  return {
    run,
    reset,
    runForDeviceChange() {
      if (underWay) runsAgain = true;
      else run();
    },
  };
}
