import { Author } from '../../../conversation/messages/author.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { t } from '../../../kit/translator.ts';

/** The product AI's head, over what isn't a reply. */
export function NorivaAuthor({ timestamp, tag }: { timestamp?: string; tag?: string }) {
  return (
    <Author
      avatar={<AgentMark provider="noriva" size="sm" />}
      name={t('ask.noriva')}
      timestamp={timestamp}
      tag={tag}
    />
  );
}
