import { createApp, h } from 'vue'
import ElementPlus from 'element-plus'
import 'element-plus/dist/index.css'

/** What any client made of these parts needs before it shows anything. */
createApp({ render: () => h('div', { role: 'treeitem' }, 'Kivo') })
  .use(ElementPlus)
  .mount('#root')
