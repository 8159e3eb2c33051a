import { backendUrl } from '#src/lib/backend/link.ts';

/** Where a payment page leads afterwards. */
export const returnUrl = () => backendUrl('/plan/return');

/** The shell opens it in the system's browser. */
export const openPaymentPage = (url: string) => void window.open(url, '_blank', 'noopener');
