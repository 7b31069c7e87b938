import { ElMessage } from 'element-plus/es/components/message/index.mjs'
import 'element-plus/theme-chalk/el-icon.css'
import 'element-plus/theme-chalk/el-message.css'
import type { ToastOptions } from '@/core/popups/openers'
import './toast.css'

/** Shows a short message, dark in both themes so that it stands out. One that shows already starts anew. */
export const showToast = (options: ToastOptions) =>
  void ElMessage({ ...options, plain: true, grouping: true, customClass: 'toast theme-dark' })
