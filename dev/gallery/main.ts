import './service'
import { createApp } from 'vue'
import '@/theme/index.css'
import '@/shell/control-kit.css'
import '@/shell/window.css'
import { directives, GlobalTips } from '@/widgets/directives'
import Gallery from './Gallery.vue'

const gallery = createApp(Gallery)
for (const [name, directive] of Object.entries(directives)) gallery.directive(name, directive)
gallery.mount('#gallery')
createApp(GlobalTips).mount(document.body.appendChild(document.createElement('div')))
