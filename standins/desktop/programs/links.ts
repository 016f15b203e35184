/** The desktop's end of the links to the stand-in programs, through which a card shows and steers its program. */
import type { WebSocket } from 'ws';
import { takeSockets } from '../pages/page-server.ts';

export interface ProgramListener<Heard, Told> {
  /** A run of the program has begun, and knows nothing of the computer yet. */
  linked?: (tell: (message: Told) => void) => void;
  hear?: (message: Heard, answer: (message: Told) => void) => void;
}

export interface ProgramLinks<Told> {
  /** To every run of the program. */
  tell: (message: Told) => void;
  isRunning: () => boolean;
}

const programs = new Map<string, (run: WebSocket) => void>();

export function programLinks<Heard, Told>(
  name: string,
  { linked, hear }: ProgramListener<Heard, Told> = {},
): ProgramLinks<Told> {
  const runs = new Set<(message: Told) => void>();
  programs.set(`/${name}`, (run) => {
    const tell = (message: Told) => run.send(JSON.stringify(message));
    runs.add(tell);
    run.on('close', () => runs.delete(tell));
    run.on('message', (message) => hear?.(JSON.parse(String(message)), tell));
    linked?.(tell);
  });
  return {
    tell(message) {
      for (const tell of runs) tell(message);
    },
    isRunning: () => runs.size > 0,
  };
}

takeSockets('program', (run, path) => programs.get(path)?.(run));
