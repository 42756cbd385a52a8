/** Which network the application talks to. */
import { joinNetwork } from '../../../devnet/join';
import { type Deployment, isDeploymentConfigured } from '../../shared/deployment';
import { Errors } from '../../util/describe_error';
import { log } from '../../util/logger';
import { config } from './config';
import { runProfile } from './run_profile';

let deployment = config.get('deployment');

export function getCurrentDeployment(): Deployment {
  return deployment;
}

/**
 * In development, without a configured network, the one of this machine serves. It may have to start
 * first, so no window waits for it: `announce` hands the record to the pages that are there by then.
 */
export async function findNetwork(announce: (deployment: Deployment) => void): Promise<void> {
  if (isDeploymentConfigured(deployment)) return;
  if (runProfile.environment !== 'development') {
    log.warn('No network is configured: see "deployment" in the files of the config folder');
    return;
  }
  try {
    const membership = await joinNetwork();
    deployment = { ...deployment, ...membership.deployment };
    log.info('joined the local network');
    announce(deployment);
    void membership.ended.then(() => log.warn('the local network has ended'));
  } catch (error) {
    log.error(`no network: ${Errors.toString(error)}`);
  }
}
