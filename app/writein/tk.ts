import '../www/settings'
import { handOver } from './hand-over'

handOver(SETTINGS.site.handOverOrigins)
