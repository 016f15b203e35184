/*
 * Lists the account's computers and keeps track of which one is being renamed. The rows report
 * back here, and changes go on to the parent with the computer they concern.
 */
import { useState } from 'react';
import type { AgentsComputer, AgentsView } from '../../../../main/agents/computer/agents-status.ts';
import { t } from '../../../kit/translator.ts';
import { Rows, Section } from '../../rows/section.tsx';
import { ComputerRow } from './computer-row.tsx';

interface ComputersProps {
  status: AgentsView;
  onRename: (deviceId: string, name: string) => void;
  onRemove: (computer: AgentsComputer) => void;
}

/** All of the account's. */
export function Computers({ status: { devices, thisMacId }, onRename, onRemove }: ComputersProps) {
  // The id of the row in editing. Being a single value, starting on a second row ends the editing
  // of the first.
  const [renaming, setRenaming] = useState<string>();
  return (
    <Section caption={t('agents.your-computers')}>
      <Rows>
        {devices.map((computer) => {
          const { deviceId, name } = computer;
          const isThis = deviceId === thisMacId;
          return (
            <ComputerRow
              key={deviceId}
              computer={computer}
              isThis={isThis}
              renaming={deviceId === renaming}
              onStartRenaming={() => setRenaming(deviceId)}
              onRename={(text) => {
                // Ends the editing whatever came back; the next line passes a name on only if
                // there is one and it differs from the present one.
                setRenaming(undefined);
                if (text !== undefined && text !== name) onRename(deviceId, text);
              }}
              onRemove={isThis ? undefined : () => onRemove(computer)}
            />
          );
        })}
      </Rows>
    </Section>
  );
}
