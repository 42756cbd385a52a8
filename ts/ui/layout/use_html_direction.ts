import { isRtlBody } from '../../localization/rtl_support';

/** For what is drawn outside the page's flow, and would not inherit it. */
export const useHTMLDirection = () => (isRtlBody() ? 'rtl' : 'ltr');
