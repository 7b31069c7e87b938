import type { PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'
import { showUserInfo } from './user-card/show'

/** The popups of this floor; each loads its component when it is first opened. The shell registers them. */
export const widgetOpeners = {
  toast: async (options) => (await import('./feedback/toast')).showToast(options),
  loadingMark: (props) => openPopup(() => import('./feedback/LoadingMark.vue'), props),
  startPage: (props) => openPopup(() => import('./feedback/StartPage.vue'), props),
  modal: (options) => openPopup(() => import('./dialog/PopupModal.vue'), options),

  login: () =>
    openPopup(() => import('./sign-in/PopupLogin.vue'), {}, { rejectOnDismiss: true, owner: 'nobody' }),
  manageMobileBinding: (options) =>
    options.needValidate
      ? openPopup(
          () => import('./sign-in/ZuManageMobileValidate.vue'),
          { validateInfo: options.validateInfo },
          { rejectOnDismiss: true },
        )
      : openPopup(
          () => import('./sign-in/ZuManageMobileBinding.vue'),
          {
            typeName: options.typeName,
            registerCode: options.registerCode,
            validateInfo: options.validateInfo,
          },
          { rejectOnDismiss: true },
        ),
  popupVerificationRobot: () => openPopup(() => import('./sign-in/PopupVerificationRobot.vue')),

  popupUpdateNickname: (member) =>
    openPopup(() => import('./small-dialogs/ZuDialogUpdateNickname.vue'), member),
  popupInputPassword: (options) =>
    openPopup(() => import('./small-dialogs/ZuDialogInputPassword.vue'), options),
  popupUpgrade: (options) =>
    openPopup(() => import('./small-dialogs/ZuPopupUpgrade.vue'), options, { rejectOnDismiss: true }),

  previewImg: (options) => openPopup(() => import('./preview/PopupImageViewer.vue'), options),
  previewVideo: (options) => openPopup(() => import('./preview/ZuPreviewImage.vue'), options),
  uploadFileConfirm: (options) => openPopup(() => import('./upload-confirm/PopupUploadConfirm.vue'), options),
  uploadMediaConfirm: (options) => openPopup(() => import('./upload-confirm/PopupMediaConfirm.vue'), options),
  popupUploading: () => openPopup(() => import('./image-upload/ZuPopupUploading.vue')),
  imageCropper: ({ onClosed, ...options }) =>
    openPopup(() => import('./cropper/PopupImageCrop.vue'), options, { onClosed }),

  showUserInfo,
  dialogHelper: (options) => openPopup(() => import('./small/ZuDialogHelper.vue'), options),
  punishmentUser: (options) =>
    openPopup(() => import('./small/ZuDialogPunishment.vue'), options, { owner: 'island' }),
  removePost: (options) => openPopup(() => import('./small/ZuDialogRemovePost.vue'), options),
  downloadApp: () => openPopup(() => import('./small/ZuDownloadApp.vue')),
  islandJoin: (options) =>
    openPopup(() => import('./small/ZuIslandJoin.vue'), options, {
      rejectOnDismiss: true,
    }),
  openedInClient: () =>
    openPopup(() => import('./small/PopupOpenedInClient.vue'), {}, { rejectOnDismiss: true }),
} satisfies Partial<PopupOpeners>
