import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'
import { showToast } from './feedback/toast'

/**
 * The popups of this floor; each loads its component when it is first opened. The toast is there from the start, as it tells
 * what has failed. The shell registers them.
 */
export const widgetOpeners = {
  toast: async (options) => showToast(options),
  loadingMark: (props) => openPopup(() => import('./feedback/LoadingMark.vue'), props),
  startPage: (props) => openPopup(() => import('./feedback/StartPage.vue'), props),
  modal: (options) => openPopup(() => import('./dialog/PopupModal.vue'), options),
  dialogHelper: (options) => openPopup(() => import('./dialog/ZuDialogHelper.vue'), options),

  previewImg: (options) => openPopup(() => import('./preview/PopupImageViewer.vue'), options),
  previewVideo: (options) => openPopup(() => import('./preview/ZuPreviewImage.vue'), options),
  imageCropper: ({ onClosed, ...options }) =>
    openPopup(() => import('./cropper/PopupImageCrop.vue'), options, { onClosed }),
} satisfies Partial<PopupOpeners>
