/*
 * Sends one live meeting through both halves of the crossing: `leavingOutSameLines` cuts each
 * change down, the joined bridge carries it, and `puttingLinesBack` makes it whole for the page.
 * One array keeps how many lines crossed, another what the page was told. The order of the changes
 * matters, since both halves remember the lines of the change before.
 */
import { expect, test } from 'vitest';
import type { LiveMeeting } from '../live/live-meeting.ts';
import { joinBridge } from './joined-bridge.fixture.ts';
import { leavingOutSameLines, puttingLinesBack } from './live-meeting-crossing.ts';

const line = (text: string) => ({ id: text, who: 'You', text, startMs: 0, endMs: 1 });
const MEETING: LiveMeeting = {
  meetingId: 'm1',
  appName: 'Zoom',
  startedAt: '2026-10-05T09:00:00.000Z',
  state: 'live',
  paused: false,
  pausedMs: 0,
  lines: [line('one')],
  partial: '',
  notes: '',
  notesRev: 0,
  liveText: true,
};

test('a page gets the whole meeting at every change, also one that came late, though no line crosses twice', async () => {
  const { bridge, send } = joinBridge({ answers: { 'liveMeeting.current': () => MEETING } });
  const crossing = leavingOutSameLines();
  const crossed: unknown[] = [];
  const heard: unknown[] = [];
  function change(meeting: LiveMeeting | null) {
    const sent = crossing(meeting);
    crossed.push(sent?.lines.length);
    send('liveMeetingChanged', sent);
  }

  change(MEETING);
  const { get, onChange } = bridge.liveMeeting;
  onChange(puttingLinesBack(get, (meeting) => heard.push(meeting)));
  // The page began to listen too late to have lines, so this change makes it read the whole
  // meeting; the next only replaces the one that waits, and one answer comes, with 'ab'.
  change({ ...MEETING, partial: 'a' });
  change({ ...MEETING, partial: 'ab' });
  await expect.poll(() => heard).toEqual([{ ...MEETING, partial: 'ab' }]);

  const [two, three] = [line('two'), line('three')];
  const longer = { ...MEETING, lines: [...MEETING.lines, two, three] };
  const renamed = { ...MEETING, lines: [...MEETING.lines, { ...two, who: 'Elin' }, three] };
  const next = { ...MEETING, meetingId: 'm2', lines: [line('one')] };
  const changes = [longer, { ...longer, partial: 'c' }, renamed, MEETING, next, null, next];
  changes.forEach(change);
  expect(heard.slice(1)).toEqual(changes);
  // `renamed` sends 2 although `three` is the same, as everything from the first new line on
  // crosses. `next` sends 1 because its line is an equal but different object, and 1 again after
  // null, which empties what the core remembers.
  expect(crossed).toEqual([1, 0, 0, 2, 0, 2, 0, 1, undefined, 1]);
});
