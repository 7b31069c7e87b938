/**
 * How a gadget page talks to whatever shows it: the client's gadget frame, or the phone app. A request is a window
 * message to the parent with one port, on which exactly one reply comes back.
 */

export interface SystemInfo {
  version: string
  clientType: number
  safeAreaTop: number
  safeAreaBottom: number
  themeMode: 'night' | 'light'
  /** "PC", or "WEB" in the web build; only the client's frame tells it. */
  system?: string
  /** 1 in a test build. */
  clientEnvironmen?: 0 | 1
}

export interface LoginedUser {
  accountInfo: { uid: number }
  tokenInfo: { token: string }
}

export interface ChosenImage {
  /** An address when the host has stored the picture already, else a path that `kivo.uploadFile` takes. */
  path: string
  size: number
}

interface SharedPage {
  imageUrl: string
  title: string
  description?: string
  url: string
}

interface CardText {
  cardId: number
  islandId: number
  text: string
}

/** Every operation: what the page sends, and the data of a successful reply. */
export interface BridgeOperations {
  'kivo.originUrl': { params: object; reply: { url: string } }
  'kivo.closePage': { params: object; reply: object }
  'kivo.getSystemInfo': { params: object; reply: SystemInfo }
  'kivo.getLoginedUserInfo': { params: object; reply: LoginedUser }
  'kivo.getLoginedUserInfoSync': { params: object; reply: LoginedUser }
  'kivo.login': { params: object; reply: LoginedUser }
  'kivo.uploadFile': { params: { filePath: string; fileType: 'image' }; reply: { url: string } }
  'kivo.chooseImage': {
    params: { count: number; sizeType?: 'compressed' }
    reply: { list: ChosenImage[] }
  }
  'kivo.chooseImageCropper': {
    params: { proportion?: number }
    reply: { list: (ChosenImage & { width: number; height: number })[] }
  }
  'kivo.previewImage': { params: { urls: string[]; currentIndex: number }; reply: object }
  'kivo.previewVideo': { params: { urls: string[]; currentIndex: number }; reply: object }
  'kivo.saveImageToAlbum': { params: { url: string }; reply: object }
  'kivo.saveVideoToAlbum': { params: { url: string }; reply: object }
  'kivo.refreshUserInfo': { params: object; reply: object }
  'kivo.refreshBlacklist': { params: object; reply: object }
  'kivo.openChat': { params: { uid: number }; reply: object }
  'kivo.executeScheme': { params: { scheme: string }; reply: object }
  'kivo.openChargeBell': {
    params: { price?: number; groupId?: number | string; initiative?: 0 | 1; frompage?: number }
    reply: { refresh: boolean }
  }
  'kivo.shareToIslandChannel': {
    params: {
      sourceIslandId?: number | string
      imageUrl: string
      content: string
      relatedType?: number
      jumpUrl: string
    }
    reply: object
  }
  'kivo.shareImageToWXSession': { params: { imageUrl: string }; reply: object }
  'kivo.shareUrlToWXSession': { params: SharedPage; reply: object }
  'kivo.shareUrlToWXTimeLine': { params: SharedPage; reply: object }
  'kivo.shareToWXMiniProgram': {
    params: { imageUrl?: string; title: string; description?: string; path: string; appId?: string }
    reply: object
  }
  'kivo.openAppScore': { params: object; reply: object }
  'kivo.openRole': { params: { type: number; islandId: number | string }; reply: object }
  'kivo.openRichTextEditor': { params: { islandId: number | string; context: string }; reply: object }
  'kivo.openSocialCard': { params: { islandId: number | string; cardId: number }; reply: object }
  'kivo.openSocialCardSharePopup': {
    params: { islandId: number | string; cardId: number; userId: number }
    reply: object
  }
  'kivo.openFirstInputSocialCard': { params: { islandId: number | string }; reply: object }
  'kivo.privacySetting': { params: { islandId: number | string }; reply: object }
  'kivo.socialCardNotes': { params: CardText; reply: object }
  'kivo.socialCardSupplementTags': { params: CardText; reply: object }
  'kivo.redMomComment': { params: CardText; reply: object }
}

export type BridgeOperation = keyof BridgeOperations

/** What the phone app tells a page that has registered for it. */
export interface BridgeEvents {
  'kivo.changeRichText': { context: string }
  'kivo.getOpenRoleId': { roleId?: number }
  'kivo.refreshPage': undefined
}

export const BRIDGE_STATUS_OK = 0
/** The host doesn't offer the operation, or it failed. */
export const BRIDGE_STATUS_UNSUPPORTED = -1
export const BRIDGE_STATUS_CANCELLED = 2

export interface BridgeReply<Data = unknown> {
  status: number
  data: Data | null
  message?: string
}

/** The data of the window message; `params` is JSON text, absent when the call had none. */
export interface BridgeRequest {
  event: string
  params?: string
}

/** Where the client leaves the service's settings for its gadget pages, in session storage. */
export const GADGET_SETTINGS = 'gadget_settings'

/**
 * Served with a gadget page, this keeps it out of the window that shows it, which has the same origin. Messages and
 * local storage go on working. Of the window's session storage the page gets what is there when it opens; after that
 * neither sees what the other writes.
 */
export const GADGET_HEADERS = { 'document-isolation-policy': 'isolate-and-credentialless' }
