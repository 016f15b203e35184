/**
 * Builds one agent proposal that proposalOf accepts, for tests to replace or damage field by
 * field. The anchor at 130,000 ms and the fact at 725,000 ms show up in a composed brief as 2:10
 * and 12:05.
 */
export const id = (count: number) => `0198c5a0-0000-7000-8000-${String(count).padStart(12, '0')}`;
export const line = (lineId: string, text = 'The email is ready to review.') => ({ id: lineId, text });
export const fact = {
  id: 'f1',
  text: 'Launch moved to May 3.',
  event_id: 'e1',
  speaker: 'Speaker 1',
  at_ms: 725_000,
};
export const brief = {
  task: 'Write the launch email.',
  facts: [fact],
  done_when: [line('d1')],
  needs_ok: [],
  limits: [],
};
export const proposal = {
  v: 1,
  id: id(1),
  run_id: id(2),
  source: { kind: 'todo', sessions: [{ session_id: id(3), anchor_at_ms: 130_000 }] },
  owner: { doer: 'you', clues: ['said_by_you'], why: 'You said so.' },
  by: 'claude',
  mode: 'plan',
  where: { device_id: 'mac', folder_id: 'work' },
  title: 'Launch email',
  brief,
  rev: 0,
  created_at: '2026-03-02T09:00:00Z',
};
