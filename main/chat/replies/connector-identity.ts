import { filledText, readAll, recordOf, unlessEmpty } from '../../base/values/stored-values.ts';
import type { ReplyStep } from '../../conversation/steps/reply-step.ts';
import type { NorivaToolCall } from '../../conversation/steps/tool-step.ts';

const CONNECTOR_ACTION = /^[A-Z][A-Z0-9]*_[A-Z0-9_]+$/;

/** Which connected apps a call concerns, so that its step can show their logos. */
export function connectorIdentity({
  name = '',
  args = {},
  response = {},
}: NorivaToolCall): Pick<ReplyStep, 'connectorSlugs' | 'toolNames'> {
  if (name === 'COMPOSIO_MANAGE_CONNECTIONS') {
    const connectorSlugs = distinct(response.apps, filledText) ?? distinct([args.toolkit_slug], filledText);
    return connectorSlugs ? { connectorSlugs } : {};
  }
  if (name === 'COMPOSIO_MULTI_EXECUTE_TOOL') {
    const toolNames = distinct(args.tools, slugOf) ?? distinct(recordOf(response.data).results, slugOf);
    return toolNames ? { toolNames } : {};
  }
  return CONNECTOR_ACTION.test(name) && !name.startsWith('COMPOSIO_') ? { toolNames: [name] } : {};
}

function slugOf(tool: unknown): string | undefined {
  return filledText(recordOf(tool).tool_slug);
}

function distinct(list: unknown, read: (entry: unknown) => string | undefined): string[] | undefined {
  return unlessEmpty([...new Set(readAll(list, read))]);
}
