/** Articles of the service's own. */
export const HELP_ARTICLE = '419173229056696320'
export const PARTNER_ARTICLE = '434726421844631552'
