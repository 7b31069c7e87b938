import { cpSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { ServiceSettings } from '../../contract/service-settings'
import { root } from '../desktop/root'
import { siteRules } from '../service/site-rules'
import { PAGE_FOLDERS } from './page-folders'

const BUILT = join(root, 'dist')

/** Puts the client in a browser and its gadget pages beside the web site's own, with what a host has to know of them. */
export function completeSite(settings: ServiceSettings, site = join(BUILT, 'site')): void {
  cpSync(join(BUILT, 'web'), join(site, 'web'), { recursive: true })
  for (const folder of [...PAGE_FOLDERS, 'page-assets']) {
    cpSync(join(BUILT, 'ui', folder), join(site, folder), { recursive: true })
  }
  writeFileSync(join(site, 'rules.json'), JSON.stringify(siteRules(settings), undefined, 2))
}
