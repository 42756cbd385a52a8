import { Data } from '../../../data/data';
import { APP_URL } from '../../../shared/app_url';
import { CTAVariant } from '../../../shared/dialogs';
import { updateVessaCTA } from '../../../store/dialogs/slice';
import { dispatch } from '../../../store/page_store';
import { DURATION } from '../../../util/constants';
import { getUrlInteractionsForUrl, URLInteraction } from '../links/url_history';
import { getCtaInteractionsForCta } from './cta_history';

/** Nobody is asked by himself, for now. */
const SHOW_VESSA_DONATE_CTA: boolean = false;
const MOST_APPEALS = 4;

/**
 * When the application has started: the appeal, for those who have been here for a week. It comes back
 * a few times for those who have never been on the page where donations are taken.
 */
export async function handleTriggeredCTAs(): Promise<void> {
  if (!SHOW_VESSA_DONATE_CTA) return;
  const createdAt = await Data.getDBCreationTimestampMs();
  if (!createdAt || Date.now() - createdAt <= 7 * DURATION.DAYS) return;
  const visits = getUrlInteractionsForUrl(APP_URL.DONATE);
  const hasVisited = visits.includes(URLInteraction.OPEN) || visits.includes(URLInteraction.COPY);
  const appeals = getCtaInteractionsForCta(CTAVariant.DONATE_APPEAL)?.open ?? 0;
  if (appeals > 0 && (hasVisited || appeals >= MOST_APPEALS)) return;
  dispatch(updateVessaCTA({ variant: CTAVariant.DONATE_APPEAL }));
}
