import type { TodoDetail } from '../../../main/library/todos/todo.ts';
import type { OwnerChoice } from '../../../main/library/todos/todo-owner.ts';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import { Property } from '../../kit/properties/property.tsx';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { OwnerChooser } from './owner-chooser.tsx';
import { ownerValue } from './owner-words.ts';

interface WhoDoesItProps {
  detail: TodoDetail;
  layer: ContextLayer;
  onPick: (choice: OwnerChoice) => void;
}

const NOBODY: readonly never[] = [];

export function WhoDoesIt({ detail, layer, onPick }: WhoDoesItProps) {
  const { people } = useApi();
  const persons = useAsync(() => people.list(), 'todo-owner-people', ['people']).data ?? NOBODY;
  const { ownerInfo, chatAgent } = detail.item;
  const { text, isGuess } = ownerValue(ownerInfo, persons, layer);
  const value = chatAgent
    ? t('todos.owner.with-agent', { name: text, agent: providerNameOf(chatAgent) })
    : text;
  return (
    <Property
      name={t('todos.owner.who')}
      label={t('todos.owner.who-is', { name: value })}
      value={value}
      isGuess={isGuess}
    >
      {(close) => (
        <OwnerChooser
          detail={detail}
          layer={layer}
          people={persons}
          onPick={(choice) => {
            close();
            onPick(choice);
          }}
        />
      )}
    </Property>
  );
}
