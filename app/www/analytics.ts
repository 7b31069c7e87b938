import './settings'
import { countVisits, loadTracker } from './tracking'

if (SETTINGS.site.analytics.statisticsUrl) {
  countVisits(SETTINGS.site.analytics.statisticsUrl, SETTINGS.site.analytics.siteKey)
}
if (SETTINGS.site.analytics.tagUrl) {
  loadTracker(SETTINGS.site.analytics.tagUrl, SETTINGS.site.analytics.propertyId)
}
