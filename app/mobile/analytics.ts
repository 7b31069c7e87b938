import '../www/settings'
import { countVisits, insertScript } from '../www/tracking'

if (SETTINGS.site.analytics.statisticsUrl) {
  countVisits(SETTINGS.site.analytics.statisticsUrl, SETTINGS.site.analytics.phoneKey)
}
// Tells a search engine of the page that somebody visits.
if (SETTINGS.site.analytics.linkPushUrl) insertScript(SETTINGS.site.analytics.linkPushUrl)
