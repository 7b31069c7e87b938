import { ElMessage } from 'element-plus/es/components/message/index.mjs'
import 'element-plus/theme-chalk/el-icon.css'
import 'element-plus/theme-chalk/el-message.css'
import { h } from 'vue'
import type { ToastOptions } from '@/core/popups/openers'
import './toast.css'

/** Shows a short message, dark in both themes so that it stands out. One that shows already starts anew. */
export function showToast({ action, ...options }: ToastOptions): void {
  const look = { plain: true, grouping: true, customClass: 'toast theme-dark' }
  if (!action) return void ElMessage({ ...options, ...look })
  const button = h('button', { type: 'button', class: 'button small', onClick: action.run }, action.title)
  ElMessage({ ...options, ...look, duration: 0, message: () => h('span', [options.message, button]) })
}
