/**
 * A program's way to the computer that it runs on: what a real one would ask of the system, a stand-in asks of the
 * desktop page. Under Electron's own program there is no such page, and nothing ever happens on the computer.
 */
import WebSocket from 'ws';

export interface ComputerLink<Told> {
  tell: (message: Told) => void;
}

/** The other end is `programLinks` of the same name. Messages are JSON, and keep their order. */
export function linkToComputer<Heard, Told>(
  name: string,
  hear: (message: Heard) => void,
): ComputerLink<Told> {
  const socket = socketToComputer(`program/${name}`);
  const opened = new Promise((resolve) => socket?.once('open', resolve));
  socket?.on('message', (message) => hear(JSON.parse(String(message))));
  return { tell: (message) => void opened.then(() => socket?.send(JSON.stringify(message))) };
}

export function socketToComputer(path: string): WebSocket | undefined {
  const computer = process.env.NORIVA_COMPUTER;
  if (!computer) return undefined;
  // A computer that went away has nothing more to say: the program ends when its own input does.
  return new WebSocket(`ws://${computer}/${path}`).on('error', () => undefined);
}
