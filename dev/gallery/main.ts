import './service'
import { createApp } from 'vue'
import '@/shell/theme.css'
import { directives, GlobalTips } from '@/widgets/directives'
import Gallery from './Gallery.vue'

const gallery = createApp(Gallery)
for (const [name, directive] of Object.entries(directives)) gallery.directive(name, directive)
gallery.mount('#gallery')
createApp(GlobalTips).mount(document.body.appendChild(document.createElement('div')))
