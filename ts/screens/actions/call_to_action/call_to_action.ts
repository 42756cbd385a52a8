import { Data } from '../../../data/data';
import { APP_URL } from '../../../shared/app_url';
import { CTAVariant } from '../../../shared/dialogs';
import { updateVessaCTA } from '../../../store/dialogs/slice';
import { dispatch } from '../../../store/page_store';
import { DURATION } from '../../../util/constants';
import { getUrlInteractionsForUrl, URLInteraction } from '../links/url_history';
import { getCtaInteractionsForCta } from './cta_history';

/** The appeal for donations is switched off for now. */
const SHOW_VESSA_DONATE_CTA: boolean = false;
const MOST_APPEALS = 4;

/**
 * Shows the appeal for donations once the account is a week old. Later starts repeat it until the user has
 * opened the donation page, at most `MOST_APPEALS` times.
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
