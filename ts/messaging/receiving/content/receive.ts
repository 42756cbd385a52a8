import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { raceAgainstTime } from '../../../util/promise';
import { getEnvelopeId, type SwarmDecodedEnvelope } from '../envelopes';
import { trackReceiving } from '../receiving_work';
import { innerHandleSwarmContentMessage } from './handle_content';

/**
 * Handles a decrypted message from a swarm. Stops waiting after a minute, so that one slow message does not
 * hold up the others for long. Never rejects. Resolves to false if the message has to be fetched again.
 */
export async function handleSwarmContentDecryptedWithTimeout({
  decodedEnvelope,
}: {
  decodedEnvelope: SwarmDecodedEnvelope;
}): Promise<boolean> {
  const handling = innerHandleSwarmContentMessage({ decodedEnvelope });
  trackReceiving(handling);
  try {
    return await raceAgainstTime(handling, DURATION.MINUTES, () => new Error('timer expired'));
  } catch (error) {
    const id = getEnvelopeId(decodedEnvelope);
    log.error(
      `handleSwarmContentDecryptedWithTimeout ${(error as Error).message} for envelope ${id}`,
    );
    return true;
  }
}
