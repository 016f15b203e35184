import { expect } from 'vitest';
import { threadScreen } from '../agents/thread-screen.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { FOLLOWER, FORWARD, ROOM, tellStory } from '../tour/stops/rooms-story.ts';

test('threads talk to each other, a chain goes on and is stopped, and a review is asked for', async ({
  start,
  services,
}) => {
  tellStory(services);
  const window = await signedInWindow(await start());
  const { main, open, button, shows } = threadScreen(window);

  await open(ROOM);
  await button('3 threads').click();
  const recipients = main.getByRole('dialog', { name: 'Who this message went to' }).getByRole('button');
  await expect
    .poll(() => recipients.allTextContents())
    .toEqual([
      expect.stringMatching(/^Claude · Export.*Replied \d/),
      expect.stringMatching(/^Codex · Winter.*Read \d/),
      expect.stringMatching(/^Codex · Smaller.*Not yet$/),
    ]);
  await window.keyboard.press('Escape');

  // What went wrong with a chain is said in its own room only.
  services.disturb('POST /agents/desktop/chains/{cause}/continue', { status: 403 });
  await button('Continue').click();
  await main.getByRole('alert').waitFor();
  await open(FORWARD);
  await shows('Noriva can look up the other 5 if it needs them');
  expect(await main.getByRole('alert').count()).toBe(0);

  await open(ROOM);
  await button('Continue').click();
  await shows('Talking with Noriva and Codex');
  await button('Stop').last().click();
  await main.getByText('Talking with Noriva and Claude').waitFor({ state: 'detached' });
  expect(services.accountOf('user_mika').chains).toMatchObject([{ label: 'Winter prices', isPaused: false }]);

  await open(FOLLOWER);
  await main.getByTitle('Show what changed').click();
  await button('Ask Codex to review').click();
  const review = main.getByRole('dialog', { name: 'Ask Codex to review' });
  await review.getByRole('radio', { name: /^Against a branch/ }).check();
  await review.getByRole('radio', { name: /^main/, checked: true }).waitFor();
  await review.getByRole('button', { name: 'Send' }).click();
  await review.waitFor({ state: 'detached' });
  await shows('Against main');
  await shows('I found nothing that would break.');
});
