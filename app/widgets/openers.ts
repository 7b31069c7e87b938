import type { ModalOutcome, PopupOpeners, UploadAnswer } from '@/core/openers'
import { openPopup } from '@/core/popup'

/** The popups of this floor; each loads its component when it is first opened. The shell registers them. */
export const widgetOpeners = {
  toast: async (options) => (await import('./feedback/toast')).showToast(options),
  loadingMark: (props) => openPopup(() => import('./feedback/LoadingMark.vue'), props),
  startPage: (props) => openPopup(() => import('./feedback/StartPage.vue'), props),
  modal: (options) => openPopup<ModalOutcome>(() => import('./dialog/PopupModal.vue'), { ...options }),

  login: () => openPopup(() => import('./sign-in/PopupLogin.vue'), {}, { rejectOnDismiss: true }),
  manageMobileBinding: ({ needValidate, ...options }) =>
    openPopup<unknown>(
      () =>
        needValidate
          ? import('./sign-in/ZuManageMobileValidate.vue')
          : import('./sign-in/ZuManageMobileBinding.vue'),
      options,
      { rejectOnDismiss: true },
    ),
  popupVerificationRobot: () => openPopup(() => import('./sign-in/PopupVerificationRobot.vue')),

  popupUpdateNickname: (member) =>
    openPopup(() => import('./small-dialogs/ZuDialogUpdateNickname.vue'), member),
  popupInputPassword: (options) =>
    openPopup<string>(() => import('./small-dialogs/ZuDialogInputPassword.vue'), options),
  popupUpgrade: (options) =>
    openPopup(() => import('./small-dialogs/ZuPopupUpgrade.vue'), options, { rejectOnDismiss: true }),

  previewImg: (options) => openPopup(() => import('./preview/PopupImageViewer.vue'), options),
  previewVideo: (options) => openPopup(() => import('./preview/ZuPreviewImage.vue'), options),
  uploadFileConfirm: (options) =>
    openPopup<UploadAnswer>(() => import('./upload-confirm/PopupUploadConfirm.vue'), options),
  uploadMediaConfirm: (options) =>
    openPopup<UploadAnswer['size']>(() => import('./upload-confirm/PopupMediaConfirm.vue'), options),

  dialogHelper: (options) => openPopup(() => import('./small/ZuDialogHelper.vue'), options),
  punishmentUser: (options) => openPopup<unknown>(() => import('./small/ZuDialogPunishment.vue'), options),
  removePost: (options) => openPopup(() => import('./small/ZuDialogRemovePost.vue'), options),
  downloadApp: () => openPopup(() => import('./small/ZuDownloadApp.vue')),
  islandJoin: (options) =>
    openPopup<{ confirm: true; content: string }>(() => import('./small/ZuIslandJoin.vue'), options, {
      rejectOnDismiss: true,
    }),
  openedInClient: () =>
    openPopup<never>(() => import('./small/PopupOpenedInClient.vue'), {}, { rejectOnDismiss: true }),
} satisfies Partial<PopupOpeners>
