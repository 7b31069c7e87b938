import { settingsForService } from '@contract/service-settings'

// Loaded before anything else: a host that does nothing, and this page's own server for the pictures.
const nothing = () => {}
window.kivoHost = {
  send: nothing,
  receive: nothing,
  isMaximized: () => false,
  copyImage: nothing,
  pathOf: () => '',
  openExternal: nothing,
  createVoiceEngine: () => undefined,
  createTrtcEngine: () => undefined,
  loadMusicHook: () => undefined,
  platform: 'linux',
  appVersion: '1.0.0',
  isAfterSilence: false,
  serviceSettings: settingsForService(location.origin),
}
