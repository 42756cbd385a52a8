import { DURATION } from '../../../util/constants';
import { log } from '../../../util/logger';
import { raceAgainstTime } from '../../../util/promise';
import { getEnvelopeId, type SwarmDecodedEnvelope } from '../envelopes';
import { followUp } from '../follow_up';
import { innerHandleSwarmContentMessage } from './handle_content';

/** Never fails, and ends after a minute: the messages behind a slow one come first then. */
export async function handleSwarmContentDecryptedWithTimeout({
  decodedEnvelope,
}: {
  decodedEnvelope: SwarmDecodedEnvelope;
}): Promise<void> {
  const id = getEnvelopeId(decodedEnvelope);
  const handling = innerHandleSwarmContentMessage({ decodedEnvelope });
  followUp(handling);
  try {
    await raceAgainstTime(handling, DURATION.MINUTES, () => new Error('timer expired'));
  } catch (error) {
    log.error(
      `handleSwarmContentDecryptedWithTimeout ${(error as Error).message} for envelope ${id}`,
    );
  }
}
