import { isAdmin, type Viewer } from '../runtime/viewer'

/** Whether somebody sells and delivers in the mall; who may buy what is said by its offers. */
export const mayManage = (viewer: Viewer): boolean => isAdmin(viewer)
