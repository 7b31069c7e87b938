import { ElMessage } from 'element-plus/es/components/message/index.mjs'
import 'element-plus/theme-chalk/el-icon.css'
import 'element-plus/theme-chalk/el-message.css'
import type { ToastOptions } from '@/core/openers'
import './toast.css'

export const showToast = (options: ToastOptions) =>
  void ElMessage({ ...options, plain: true, customClass: 'toast' })
