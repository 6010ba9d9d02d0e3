/*
 * Prints the support chat in a terminal and sends the team's answers, through database functions
 * called with the service key. With no arguments it lists the riders who wait; with a rider's id
 * it prints that conversation; with a text after the id it sends the text first.
 */
import { createTokens, serviceKey } from '../auth/tokens';
import { callService, connect } from '../phone/accounts';
import { DEVELOPMENT_SECRET } from '../settings';

/*
 * The team's side of the support chat; `README.md` beside it shows its use. Without settings it
 * speaks to the backend that `npm start` runs.
 */

const PHOTO_LINK_SECONDS = 3600;

interface WaitingRider {
  readonly rider: string;
  readonly name: string;
  readonly phone: string;
  readonly waiting_since: string;
  readonly message: string;
}

interface WrittenMessage {
  readonly written_at: string;
  readonly author: 'rider' | 'team';
  readonly message: string;
  readonly photo: string | null;
  readonly seen: boolean;
}

const time = (text: string) => new Date(text).toLocaleString('ru-RU');

/**
 * The answer is a single argument, so a text with spaces must be quoted; further arguments are
 * ignored.
 */
async function main([rider, answer]: string[]): Promise<void> {
  const { env } = process;
  // `||` lets an empty variable fall back to the local default as well as an unset one.
  const service = connect({
    url: env.SUPABASE_URL || `http://localhost:${env.PORT || 8080}`,
    serviceKey:
      env.SUPABASE_SERVICE_ROLE_KEY || (await serviceKey(createTokens(DEVELOPMENT_SECRET))),
  });

  if (!rider) {
    const waiting = (await callService(service, 'support_waiting')) as WaitingRider[];
    if (waiting.length === 0) console.log('Nobody waits for an answer.');
    for (const { rider: id, name, phone, waiting_since: since, message } of waiting) {
      console.log(`${id}  ${name}, +${phone}, ${time(since)}\n  ${message}\n`);
    }
    return;
  }
  // Sent before the conversation is loaded, so that the printout can include it.
  if (answer) await callService(service, 'support_answer', { p_rider: rider, p_text: answer });
  const messages = await callService(service, 'support_conversation', { p_rider: rider });
  for (const { written_at, author, message, photo, seen } of messages as WrittenMessage[]) {
    const mark = author === 'team' ? `VELQ${seen ? ', read' : ''}` : 'Rider';
    console.log(`${time(written_at)}  ${mark}: ${message}`);
    if (!photo) continue;
    // The message holds only a path in the bucket, so a link is signed on each run and works for
    // an hour.
    const link = await service.storage
      .from('support-photos')
      .createSignedUrl(photo, PHOTO_LINK_SECONDS);
    console.log(`  ${link.data?.signedUrl ?? 'The photo is missing'}`);
  }
}

main(process.argv.slice(2)).catch((error: Error) => {
  console.error(error.message);
  process.exit(1);
});
