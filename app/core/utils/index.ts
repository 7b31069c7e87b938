/** The utility library, which every component has as `$utils`. Code imports the functions from their own files. */
import { openers } from '../popups/openers'
import * as audit from './audit'
import * as clipboard from './clipboard'
import * as environment from './environment'
import * as feedback from './feedback'
import * as files from './files'
import * as gadgets from './gadgets'
import * as ids from './ids'
import * as images from './images'
import * as input from './input'
import * as islands from './islands'
import * as links from './links'
import * as query from './query'
import * as text from './text'
import * as time from './time'
import * as values from './values'

export const utils = {
  ...audit,
  ...clipboard,
  ...environment,
  ...feedback,
  ...files,
  ...gadgets,
  ...ids,
  ...images,
  ...input,
  ...islands,
  ...links,
  ...query,
  ...text,
  ...time,
  ...values,
  login: openers.login,
  manageMobileBinding: openers.manageMobileBinding,
  islandJoin: openers.islandJoin,
  downloadApp: openers.downloadApp,
  previewImg: openers.previewImg,
  previewVideo: openers.previewVideo,
  showIslandCard: openers.showIslandCard,
  dialogHelper: openers.dialogHelper,
  punishmentUser: openers.punishmentUser,
  removePost: openers.removePost,
  uploadFileConfirm: openers.uploadFileConfirm,
  uploadMediaConfirm: openers.uploadMediaConfirm,
  imageCropper: openers.imageCropper,
}
