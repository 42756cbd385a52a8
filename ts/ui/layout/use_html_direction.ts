import { isRtlBody } from '../../localization/rtl_support';

/** The text direction for elements that do not inherit it from the page. */
export const useHTMLDirection = () => (isRtlBody() ? 'rtl' : 'ltr');
