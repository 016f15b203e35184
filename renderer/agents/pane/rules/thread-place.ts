/** Where a thread's agent works, and what that computer says of it. */
import type { AgentAvailability } from '../../../../main/agents/computer/agent-availability.ts';
import type { AgentsComputer, AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { AgentConversation } from '../../../../main/agents/threads/agent-conversation.ts';
import { dotted } from '../../../../main/base/values/text.ts';
import { isAcpProvider, providerName } from '../../../../main/conversation/threads/agent-providers.ts';
import { threadModel } from '../../../conversation/models/model-choice.ts';
import type { TurnDevice } from '../../../conversation/turn/status/turn-presentation.ts';
import { onAny } from '../../../kit/formats/device-wording.ts';
import { t } from '../../../kit/translator.ts';
import { limitOn } from '../../../kit/usage/limit-on.ts';

export interface ThreadPlace {
  /** The agent's. */
  name: string;
  /** It is no conversation of the back end yet, and nothing can be sent to it. */
  waits: boolean;
  device?: AgentsComputer;
  deviceName: string;
  online: boolean;
  /** It runs on this computer. */
  local: boolean;
  /** Known only for this computer. */
  info?: AgentAvailability;
  /** The user took its agent off this computer. */
  removedHere: boolean;
  /** It could go on in another folder. */
  movable: boolean;
  where: string;
  subtitle: string;
  turnDevice?: TurnDevice;
}

type Placed = Omit<AgentConversation, 'messages'>;

export function threadPlace(
  conversation: Placed,
  devices: readonly AgentsComputer[],
  { state, thisMacId, providers }: Pick<AgentsStatus, 'state' | 'thisMacId' | 'providers'>,
): ThreadPlace {
  const { provider, deviceId, workspaceId, workspaceLabel, model } = conversation;
  const name = providerName(provider);
  const waits = Boolean(conversation.pending || conversation.starting);
  const device = devices.find((each) => each.deviceId === deviceId);
  const deviceName = device?.name ?? onAny(t('agent.your-mac'));
  const online = device?.online === true;
  const local = deviceId === thisMacId;
  const info = local ? providers?.[provider] : undefined;
  const movable = Boolean(workspaceId) && !waits && (device?.workspaces?.length ?? 0) > 1;

  return {
    name,
    waits,
    device,
    deviceName,
    online,
    local,
    info,
    removedHere: isAcpProvider(provider) && local && state === 'ready' && providers !== null && !info,
    movable,
    where: dotted(name, deviceName, !online && t('agent.background.line-offline'), workspaceLabel),
    subtitle: dotted(presenceOf(device, deviceName), !movable && workspaceLabel),
    turnDevice: device && {
      name: device.name,
      asleep: device.asleep,
      limit: limitOn(device, provider, model),
      builtIn: info?.builtIn,
    },
  };
}

/** The thread's model as a usage limit may name it: by its id or by its label. */
export function runsOn(
  { provider, model, defaultModel }: Placed,
  device?: AgentsComputer,
): string | undefined {
  const inForce = threadModel(device?.models?.[provider] ?? [], model, defaultModel).model;
  return inForce && `${inForce.id} ${inForce.label}`;
}

function presenceOf(device: AgentsComputer | undefined, name: string): string {
  if (device?.asleep) return t('agent.device-asleep', { device: name });
  return device?.online ? name : t('agent.device-offline', { device: name });
}
