/** Ties this computer to the account through its daemon, and removes computers from the account. */
import { language, t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { unlessNotFound } from '../../account/back-end/quarro-api-error.ts';
import { failedTo } from '../agents-error.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import type { Pairing } from '../state-folder/credentials.ts';
import type { AgentsStatusService } from './agents-status-service.ts';

export interface MacPairingDeps {
  api: Pick<QuarroApi, 'createPairingCode' | 'revokeDesktopDevice'>;
  apiUrl: string;
  core: Pick<DesktopCore, 'pair' | 'unpair'>;
  pairing: () => Promise<Pairing | undefined>;
  agentsStatus: Pick<AgentsStatusService, 'sync'>;
  wording: DeviceWording;
}

export interface MacPairing {
  /** `automatic`: nobody asked for it, which the back end may refuse. */
  connect: (automatic?: boolean) => Promise<void>;
  removeThisMac: () => Promise<void>;
  removeMac: (deviceId: string) => Promise<void>;
}

export function createMacPairing({
  api,
  apiUrl,
  core,
  pairing,
  agentsStatus,
  wording,
}: MacPairingDeps): MacPairing {
  /** A read that is under way began before the change, and wouldn't show it. */
  const readAgain = () => agentsStatus.sync().catch(() => undefined);

  async function createPairingCode(automatic: boolean) {
    try {
      return await api.createPairingCode(automatic || undefined);
    } catch (cause) {
      throw failedTo('get a pairing code', cause, t('errors.code-failed'));
    }
  }

  async function revoke(deviceId: string, failedText: string): Promise<void> {
    try {
      await api.revokeDesktopDevice(deviceId).catch(unlessNotFound);
    } catch (cause) {
      throw failedTo('remove a Mac', cause, failedText);
    }
  }

  async function removeThisMac(): Promise<void> {
    const deviceId = (await pairing())?.deviceId;
    await core.unpair();
    const sentences = [
      wording.onThis(t('errors.device-removed-here')),
      wording.onAny(t('errors.device-remove-from-list')),
    ];
    try {
      if (deviceId) await revoke(deviceId, sentences.join(language === 'en-US' ? ' ' : ''));
    } finally {
      await readAgain();
    }
  }

  return {
    async connect(automatic = false) {
      const { code } = await createPairingCode(automatic);
      await core.pair(code, apiUrl);
      await readAgain();
    },
    removeThisMac,
    async removeMac(deviceId) {
      if (deviceId === (await pairing())?.deviceId) return removeThisMac();
      await revoke(deviceId, wording.onAny(t('errors.remove-device-failed')));
      await readAgain();
    },
  };
}
