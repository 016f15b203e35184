/**
 * Whether a meeting may start. A start takes a while, and what forbids one may come and go in the meantime: so a start
 * takes a ticket at its beginning, and asks that after each wait.
 */
export type StartConditions = ReturnType<typeof createStartConditions>;

export function createStartConditions(meetings: boolean, canStartMeeting: () => boolean) {
  let isOn = meetings;
  let isAsleep = false;
  let timesOff = 0;
  let timesSlept = 0;

  const mayStart = () => isOn && canStartMeeting();

  return {
    isOn: () => isOn,
    isAsleep: () => isAsleep,
    /** Meeting notes are on and not paused. */
    mayStart,

    turn(on: boolean): void {
      isOn = on;
      if (!on) timesOff += 1;
    },
    sleep(): void {
      isAsleep = true;
      timesSlept += 1;
    },
    wake(): void {
      isAsleep = false;
    },

    ticket() {
      const taken = { timesOff, timesSlept };
      return {
        stillAllowed: () => timesOff === taken.timesOff && mayStart(),
        stayedAwake: () => timesSlept === taken.timesSlept && !isAsleep,
      };
    },
  };
}
