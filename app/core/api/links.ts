import { apiClient } from '../requests/http'

/** What a page tells about itself. */
export interface LinkPreview {
  title?: string
  ogTitle?: string
  ogImage?: string
  videoUrl?: string
  videoCoverUrl?: string
  /** Only for videos of the video service. */
  biliData?: { iframeUrl: string; ownerName?: string; viewerCount?: number }
}

/** The preview of an outside page; `refresh` 1 asks for fresh data. Callers show a failure themselves. */
export const parseLink = (fields: { url: string; refresh?: 1 }) =>
  apiClient.post<LinkPreview>('/api/link/parse', fields, { allowToastCode: [] })
