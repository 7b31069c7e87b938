/** What the download host says about the newest version. */
export interface UpdateManifest {
  version: string
  /** Counts the test versions of that version. */
  devVersion?: number
  /** The lowest version that may stay in use. */
  minVersion?: string
  /** The lowest version that an incremental update can lift; it also names the full package. */
  minHotUpgradeVersion?: string
  /** Bytes of the incremental and of the full package. */
  size?: number
  kivoSize?: number
  /** Markdown for the upgrade dialog. */
  desc?: string
  devDesc?: string
}

export interface UpdateRequest extends UpdateManifest {
  /** Installs the whole program anew. */
  isAllUpgrade?: boolean
  isUpgradeToTestVersion?: boolean
}

/** How far an update has come: a `HOT_UPDATE_STATUS` and the received fraction. */
export interface UpdateState {
  status: number
  percent?: number
}

/** Of this build: it counts the test versions between two versions. */
export const DEV_VERSION = 0

type VersionNumbers = Pick<UpdateRequest, 'version' | 'devVersion' | 'isUpgradeToTestVersion'>

/** A test version is told from its version by one more number. */
export const versionText = ({ version, devVersion = 0, isUpgradeToTestVersion }: VersionNumbers): string =>
  isUpgradeToTestVersion ? `${version}.${devVersion}` : version

/**
 * An update package is a zip archive whose comment is the Ed25519 signature of this text. The name in it keeps an old
 * package from passing for a new one.
 */
export const signedPackageText = (name: string, sha256: string): string => `${name} ${sha256}`
export const PACKAGE_SIGNATURE_BYTES = 64
