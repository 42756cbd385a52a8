/** Holds the deployment: the network and servers that the application uses. */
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
 * In development, joins the local test network if no other network is configured. This may take long, so the
 * windows are already open, and `announce` tells them the new deployment.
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
    log.error(`joining the local network failed: ${Errors.toString(error)}`);
  }
}
