import { createApp, type Component } from 'vue'
import '../../www/settings'
import { installServices } from './services'

/** Shows a phone page. On the partner's bare domain it lies only behind `www`. */
export function startPage(component: Component): void {
  const partnerDomain = SETTINGS.site.partnerDomain
  if (location.host === partnerDomain) {
    location.host = `www.${partnerDomain}`
    return
  }
  const app = createApp(component)
  installServices(app)
  app.mount('#app')
}
