/**
 * The stand-in services as a program of their own, for a development run. They listen where `NORIVA_SERVICES`
 * says, which the application reads too, and keep their records in the folder `NORIVA_SERVICES_FOLDER`.
 * With `NORIVA_ACCOUNT=large` Mika has the large account, which is too large to be written after each change: it
 * begins afresh with each run.
 */
import { fullName } from '../../main/account/profile/provider-profile.ts';
import { large } from './accounts/large.ts';
import { startServices } from './services.ts';
import { EMAILED_CODE } from './sign-in/emailed-code.ts';

const origin = new URL(process.env.NORIVA_SERVICES ?? 'http://127.0.0.1:8764');
const account = process.env.NORIVA_ACCOUNT === 'large' ? large(Date.now()) : undefined;
const folder = account ? undefined : process.env.NORIVA_SERVICES_FOLDER;
const services = await startServices({ port: Number(origin.port), folder, account });

const addresses = services.signIn.people.map(
  ({ firstName, lastName, email }) => `  ${email} (${fullName(firstName, lastName)})`,
);
console.log(`The services run at ${services.origin}.

Sign in to Noriva with one of these addresses and the code ${EMAILED_CODE}:
${addresses.join('\n')}
Any other address makes a new account. Google and Apple work too.
${folder ? `\nThe accounts are kept in ${folder}. Delete that folder to begin afresh.\n` : ''}`);

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, () => void services.stop().then(() => process.exit()));
}
