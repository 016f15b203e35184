/** The application's end of the driver: how the test that started it reaches the browser and the computer. */
import { browserEndpoint } from '../browser/browser.ts';
import { pageServer } from '../pages/page-server.ts';
import { type Controls, controls } from './controls.ts';

export interface Welcome {
  browser: string;
  desktop: string;
}

export interface Command {
  id: number;
  name: keyof Controls;
  args: unknown[];
}

export interface Answer {
  id: number;
  /** As the control named in the command gives it. */
  value: never;
}

async function welcome(): Promise<void> {
  const browser = await browserEndpoint();
  if (browser) process.send?.({ browser, desktop: `http://${await pageServer()}/desktop` } satisfies Welcome);
}

if (process.send) {
  void welcome();
  process.on('message', async ({ id, name, args }: Command) => {
    process.send?.({ id, value: await Reflect.apply(controls[name], undefined, args) });
  });
  process.once('disconnect', () => process.exit());
}
