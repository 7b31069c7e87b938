import type { Page } from 'playwright-core'

export function openGallery(): Promise<{
  page: Page
  show: (theme?: 'theme-dark' | 'theme-light', options?: { warn?: boolean }) => Promise<void>
  close: () => Promise<void>
}>
