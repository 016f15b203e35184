import { type ReactNode, useMemo, useState } from 'react';
import {
  availableNoteLevels,
  type NoteLevel,
  noteAtLevel,
  parseLeveledNote,
  resolveNoteLevel,
} from '../kit/notes/note-levels.ts';
import { rememberLevel, storedLevel } from '../kit/notes/stored-level.ts';
import type { CoreResult } from './core-result.ts';
import { LevelTabs } from './level-tabs.tsx';
import { NoteBody } from './note-body.tsx';
import { NoteTools } from './note-tools.tsx';

interface SummaryNoteProps {
  text: string;
  /** Controls at the end of the toolbar. */
  tools?: ReactNode;
  result?: CoreResult;
}

/** A summary, as detailed as the user wants it. */
export function SummaryNote({ text, tools, result }: SummaryNoteProps) {
  const [wanted, setWanted] = useState(storedLevel);
  const note = useMemo(() => parseLeveledNote(text), [text]);
  const levels = useMemo(() => availableNoteLevels(note), [note]);
  const level = resolveNoteLevel(levels, wanted);

  function choose(chosen: NoteLevel) {
    setWanted(chosen);
    rememberLevel(chosen);
  }

  if (levels.length === 0)
    return (
      <>
        <NoteTools tools={tools} />
        <NoteBody text={text} result={result} />
      </>
    );
  return (
    <>
      <NoteTools tabs={<LevelTabs level={level} levels={levels} onChoose={choose} />} tools={tools} />
      <NoteBody text={noteAtLevel(note, level)} result={result} />
    </>
  );
}
